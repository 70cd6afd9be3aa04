import { addDays, dayOf } from '../../model/day'
import type { House } from '../../server/house'
import schedule from '../../server/books/tarbar/schedule'
import scheduleLog from '../../server/books/tarbar/scheduleLog'
import { type Account, type Bench, type Measure, asking, callOf } from './run'

const YEARS = 10
const today = dayOf(new Date())

/** The Matters tab with a full day, and with many years of schedules. */
export function schedules(bench: Bench) {
  const adder = (house: House, account: Account) => {
    const call = callOf(house, account)
    return {
      add: (i: number, values: object) => {
        const time = `${String(6 + (i % 16)).padStart(2, '0')}:${String((i * 7) % 45).padStart(2, '0')}`
        const input = { name: `第${i}件事`, startTime: `${time}:00`, endTime: `${time}:59`, subInfo: '[{"name":"甲"},{"name":"乙"}]' }
        return schedule.handlers.appAdd!({ ...call, input: { ...input, ...values } }) as number
      },
      done: (scheduleId: number, time: string) => scheduleLog.insert(call, { scheduleId, time, status: 1 }),
    }
  }
  const empty = bench.prepare(() => {})
  const full = bench.prepare((house, account) => {
    const { add } = adder(house, account)
    for (let i = 0; i < 60; i++) add(i, { repeatType: i % 2, startDate: today })
  })
  const few = bench.prepare((house, account) => {
    const { add } = adder(house, account)
    for (let i = 0; i < 10; i++) add(i, { repeatType: i < 5 ? 1 : 0, startDate: today })
  })
  const old = bench.prepare((house, account) => {
    const { add, done } = adder(house, account)
    const days = Array.from({ length: 365 * YEARS }, (_, ago) => addDays(today, -ago))
    for (let i = 0; i < 5; i++) {
      const id = add(i, { repeatType: 1, startDate: days.at(-1) })
      for (const day of days) done(id, day)
    }
    for (const day of days) for (let i = 5; i < 10; i++) add(i, { startDate: day })
  })

  /** The time from opening the address until the day's schedules are there, on a processor that is four times slower. */
  async function opens(account: Account, text: string) {
    const phone = await bench.phone(account, 4)
    const start = performance.now()
    await phone.goto('/pages/nav/matter', { waitUntil: 'commit' })
    await phone.getByText(text).waitFor()
    const ms = performance.now() - start
    await phone.context().close()
    return ms
  }

  return async (): Promise<Measure[]> => {
    // They take turns, and the best time of each counts. So whatever else the machine does slows all of them equally.
    const best = [Infinity, Infinity, Infinity, Infinity]
    for (let i = 0; i < 5; i++) {
      const times = [await opens(empty, '暂无安排'), await opens(full, '· 60 项'), await opens(few, '· 10 项'), await opens(old, '· 10 项')]
      times.forEach((ms, who) => (best[who] = Math.min(best[who]!, ms)))
    }
    const [bare, ofFull, ofFew, ofOld] = best as [number, number, number, number]
    return [
      {
        title: 'A day with 60 schedules opens later than an empty one by',
        value: ofFull - bare,
        unit: 'ms',
        goal: { most: 300 },
      },
      {
        title: `A day after ${YEARS} years of them opens later than a first one by`,
        value: ofOld - ofFew,
        unit: 'ms',
        goal: { most: 100 },
      },
      {
        title: 'That day on the server, p95',
        value: await bench.p95(old, asking('listSchedule', { time: today })),
        unit: 'ms',
        goal: { most: 20 },
      },
      {
        title: 'A day five years ago, p95',
        value: await bench.p95(old, asking('listSchedule', { time: addDays(today, -1800) })),
        unit: 'ms',
        goal: { most: 20 },
      },
      {
        title: 'Statistics of their year, p95',
        value: await bench.p95(
          old,
          asking('appScheduleCount', {
            type: 0,
            queryType: 3,
            queryTime: today.slice(0, 7),
            queryYear: today.slice(0, 4),
          }),
        ),
        unit: 'ms',
        goal: { most: 100 },
      },
    ]
  }
}
