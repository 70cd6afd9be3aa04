import { type Terms, periodOf, periodStarts } from '../../../model/books/saveMoney'
import type { Book } from '../../book'
import { type Store, sql } from '../../store'
import { demo } from './demo'
import saveMoney from './saveMoney'
import savePlan from './savePlan'

/** Deposits for a period get the length of that period, if the plan still has it. */
function fillDays(store: Store) {
  for (const plan of store.all<Terms & { id: number; userId: number }>(sql`SELECT * FROM "savePlan"`)) {
    const starts = periodStarts(plan)
    if (!starts.length) continue
    const own = sql`"userId" = ${plan.userId} AND "planId" = ${plan.id}`
    for (const { time } of store.all<{ time: string }>(sql`SELECT DISTINCT "time" FROM "saveMoney" WHERE ${own}`)) {
      const { start, days } = periodOf(plan, starts, time)
      if (start === time) store.run(sql`UPDATE "saveMoney" SET "days" = ${days} WHERE ${own} AND "time" = ${time}`)
    }
  }
}

export default {
  kinds: [savePlan, saveMoney],
  migrations: { 'saveMoney.days': fillDays },
  demo,
  manual: `<p>为想做的事存一笔钱：按天、按周、按月，或者想存就存。</p>
<ol><li>点右下角的加号，选择周期和方式。定额和递增的计划会自动算出目标金额。</li><li>点计划卡片进入详情，点一格即可打卡，再点一次取消。</li><li>自由金额的计划点一格后填写金额；自由存点「添加记录」，还可以记下年化利率。</li><li>长按计划卡片可以编辑、归档或删除。</li></ol>
<p>存过的那一期保留当时存入的金额，其余各期按计划现在的金额，目标金额是它们的总和。更正开始日期后，按周、按月存的钱仍在原来的那一期，按天存的仍在原来的那一天。换了周期，每一笔仍在原来的日子，算在它所在的那一期，超出起止日期的算在第一期或最后一期。</p>`,
} satisfies Book
