import { addDays, dayOf } from '../../model/day'
import habit from '../../server/books/habit/habit'
import habitLog from '../../server/books/habit/habitLog'
import matter from '../../server/books/tarbar/matter'
import { timeUntil } from './longLists'
import { type Bench, type Measure, asking, callOf, median } from './run'

const HABITS = 30
const DAYS = 3650

/** A month in the View tab, with thirty habits that have been kept for ten years, and a matter on each day. */
export function view(bench: Bench) {
  // This must be called after the server has set the time zone.
  const today = () => dayOf(new Date())
  const account = bench.prepare((house, account) => {
    const call = callOf(house, account, DAYS)
    for (let i = 0; i < HABITS; i++) {
      const viewItemId = habit.insert(call, { name: `习惯${i}` })
      for (let ago = 0; ago < DAYS; ago++) habitLog.insert(call, { viewItemId, time: addDays(today(), -ago) })
    }
    for (let ago = 0; ago < DAYS; ago++)
      matter.insert(call, { title: `事项${ago}`, startTime: `${addDays(today(), -ago)} `, isComplete: 1 })
  })

  return async (): Promise<Measure[]> => {
    const times: number[] = []
    for (let i = 0; i < 5; i++) {
      const page = await bench.phone(account, 4)
      await page.goto('/pages/nav/view')
      await page.getByText(`${HABITS}/${HABITS}`).waitFor()
      times.push(await timeUntil(page, `+${HABITS + 1 - 6}项`, () => page.getByRole('tab', { name: '月' }).tap()))
      await page.context().close()
    }
    return [
      {
        title: `视图: a month with ${HABITS} habits and ten years opens, processor slowed 4 times`,
        value: median(times),
        unit: 'ms',
        goal: { most: 1000 },
      },
      {
        title: '视图: that month on the server (p95)',
        value: await bench.p95(account, asking('listUserView', { type: 3, time: today() })),
        unit: 'ms',
        goal: { most: 50 },
      },
    ]
  }
}
