import { RUNNING, type SportPlan } from '../../../model/books/sport/plans'
import type { Book } from '../../book'
import { sql } from '../../store'
import { demo } from './demo'
import sportLog from './sportLog'
import sportPlan from './sportPlan'
import sportPlanDetail from './sportPlanDetail'
import sportType from './sportType'

export default {
  kinds: [sportType, sportPlan, sportPlanDetail, sportLog],
  migrations: {
    /**
     * Some versions of a plan don't have its first and last day. They get the current ones. If versions were only stored since
     * the plan was paused or ended, it ran until then.
     */
    'sportPlan.versions'(store) {
      type Version = SportPlan['versions'][number]
      for (const plan of store.all<Omit<SportPlan, 'versions'> & { versions: string }>(sql`SELECT * FROM "sportPlan"`)) {
        const { id, updateTime, endedDate } = plan
        const period = { startDate: plan.startDate, endDate: plan.endDate }
        const kept = JSON.parse(plan.versions) as [Version, ...Version[]]
        const [first, ...later] = kept.map((version) => ({ ...period, ...version })) as typeof kept
        if (first.status && !later.length) later.push({ ...first, from: endedDate || updateTime.slice(0, 10) })
        const whole = JSON.stringify([{ ...first, status: RUNNING }, ...later])
        store.run(sql`UPDATE "sportPlan" SET "versions" = ${whole} WHERE "id" = ${id}`)
      }
    },
  },
  demo,
  manual: `<p>记下每一次运动，也可以先排好计划，再照着打卡。</p>
<ol><li>在“运动类型”里导入常做的运动，或者自己添加一个。</li><li>点“去记录”，选运动、填时间；时长和结束时间会互相跟着变。</li><li>在“运动计划”里定好每日、每周或每月的项目和目标，当天点项目就能打卡。</li><li>暂停或结束的计划在右上角的“计划管理”里，可以重新开启。</li><li>在“提醒设置”里选好星期和时间，到点由日历提醒你。</li></ol>
<p>首页算的是最近七天，统计里的一周则从周一算起。跨过午夜的一次运动，整个算作开始的那天。删除运动类型或计划，已有的记录都会保留。由手机日历响铃的提醒，列表只保存在那台手机上。</p>`,
} satisfies Book
