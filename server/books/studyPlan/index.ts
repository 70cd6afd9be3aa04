import type { Book } from '../../book'
import { demo } from './demo'
import plan from './plan'
import planDetail from './planDetail'
import planDetailLog from './planDetailLog'
import planLog from './planLog'

export default {
  kinds: [plan, planDetail, planDetailLog, planLog],
  demo,
  manual: `<p>为一段时间定一个计划，再把它拆成每天的学习任务。</p>
<ol><li>创建计划，定好开始和结束的日期。</li><li>打开计划，点加号添加任务：选科目、时间和重复方式。</li><li>点任务开始计时，暂停的时间不算；忘了计时，可以在“手动”里补记。</li><li>长按任务可以查看计时记录，编辑或删除；长按计划可以归档。</li><li>右上角依次是今日总结、时间分布和日历。</li></ol>
<p>任务可以随时调整，之前的日子保持原样。“间隔”和“艾宾浩斯”从设定的那天算起（计划还没开始，就从计划的第一天算起）；艾宾浩斯安排在当天，以及 1、2、4、7、15、30 天后。学满计划的时长，这一天的任务就算完成。学习时间也会出现在“记时间”里；跨过午夜的一次学习，在这里整个算作开始的那天，在“记时间”里则分到两天。</p>`,
} satisfies Book
