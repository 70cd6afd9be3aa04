import type { Book } from '../../book'
import type { Demo } from '../../demo'
import menstrual from './menstrual'
import menstrualForecast from './menstrualForecast'
import menstrualRecords from './menstrualRecords'

const CYCLE_LENGTHS = [28, 27, 30, 28, 29]

async function demo({ call, day, days }: Demo) {
  await call('appMenstrualReset', {})
  let start = 20
  for (let n = 0; n < days / 28; start += CYCLE_LENGTHS[n++ % CYCLE_LENGTHS.length]!) {
    const write = (after: number, fields: object) => call('updateMenstrualRecords', { time: day(start - after), ...fields })
    await write(0, { isMenstrual: 1, flowRate: 3, pain: 2, remark: '有点累，早点休息' })
    await write(1, { isMenstrual: 1, flowRate: 4, pain: 1 })
    await write(4, { goMenstrual: 1 })
    for (let after = 6; after <= 20; after++)
      await write(after, { temperature: ((after > 14 ? 367 : 362) + (after % 3)) / 10, aiai: after % 6 ? '' : '避孕套' })
  }
  await call('updateMenstrual', { days: 5, intervalDays: 28, lastDay: day(start) })

  await call('listMenstrual', {})
  await call('detailMenstrualRecords', { day: day(19) })
  await call('listMenstrualRecords', { queryMonth: day(10).slice(0, 7) })
  await call('listMenstrualRecordsCountList', { year: day(20).slice(0, 4) })
  await call('listMenstrualForecast', { queryTime: day(10).slice(0, 7) })
}

export default {
  kinds: [menstrual, menstrualRecords, menstrualForecast],
  demo,
  manual: `<p>记下每次月经，日历会推算下一次经期、排卵期和安全期。</p>
<ol><li>第一次打开时，回答经期天数、周期间隔和上次经期三个问题。</li><li>月经来的那天打开“月经来了”，经期就按平时的天数计算。提前结束，就在那天打开“月经走了”；比平时长，之后仍有月经的日子也要打开“月经来了”。</li><li>点今天或之前的任何一天，可以记录爱爱、体温和心情，经期里还有流量和痛经；换一天或离开时自动保存。</li><li>点右上角的齿轮，查看年总览和月统计，或修改周期。</li></ol>
<p>没有颜色的日子表示无法推算。预测只是估计，安全期不能作为避孕的依据。</p>`,
} satisfies Book
