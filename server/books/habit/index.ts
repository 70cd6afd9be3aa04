import type { Book } from '../../book'
import { demo } from './demo'
import habit from './habit'
import habitLog from './habitLog'

export default {
  kinds: [habit, habitLog],
  demo,
  manual: `<p>把想坚持的小事记成习惯：每周几天、每隔几天或每月几号，一天也可以打卡多次。</p>
<ol><li>点右下角的加号新建习惯，需要的话添加提醒时间。</li><li>点一下图标就是打卡；达标后再点一下，可以撤销最后一次。</li><li>左右滑动切换日期，可以补上忘记的打卡。</li><li>长按图标可以查看当天的记录，编辑、归档或删除习惯。</li><li>点右上角的齿轮可以拖动排序；点每一行的“统计”，查看月历和年度统计。</li></ol>
<p>打卡频次和每天的次数可以随时调整，之前的日子保持原样。打卡声音在“提醒与声音”里开启。归档的习惯保留全部记录，不再提醒；取消归档后，提醒会恢复。</p>`,
} satisfies Book
