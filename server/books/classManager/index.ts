import { REST, workHours, workRule, workShift } from '../../../model/books/classManager'
import type { Book } from '../../book'
import { ownedKind } from '../../ownedKind'
import { inMonth } from '../../period'
import { sql } from '../../store'
import { demo } from './demo'
import days, { withShifts } from './workDay'

const shifts = ownedKind(workShift, { order: sql`"id"`, shared: true, hidden: true, firstId: REST.id + 1 })

const rules = ownedKind(workRule, {
  order: sql`"userId", "id"`,
  shared: true,
  check: ({ content }, call) => new Set(content.split(',')).forEach((id) => shifts.read(call, Number(id))),
})

const hours = ownedKind(workHours, {
  order: sql`"day" DESC, "id" DESC`,
  indexes: [['day']],
  filters: { queryMonth: inMonth('day') },
  view: withShifts,
})

export default {
  kinds: [shifts, rules, days, hours],
  seed: ({ store }) => shifts.seed(store, [{ ...REST, hours: 0, price: 0, totalPrice: 0 }]),
  demo,
  manual: `<p>把倒班的规律写成规则，一次排好几个月，再记下实际的工时和收入。</p>
<ol><li>在“班次管理”里添加白班、夜班等班次。</li><li>在“排班规则”里按顺序点出一个循环。</li><li>在日历上选好起始日，点“批量排班”；临时换班用“单日排班”。</li><li>点“工时记录”记下当天的工时，结束时间早于开始时间就算到第二天。</li></ol>
<p>批量排班会覆盖这段时间里已有的排班。日历上的“上班天”也算上没有排班的工作日，排班统计只算排过班的日子。</p>
<p>日历会标出法定节假日和调休；还没有收录放假安排的年份，只显示周末和法定假日。</p>`,
} satisfies Book
