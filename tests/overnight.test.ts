import { test } from 'vitest'
import { screen, useJourney } from './journey'
import { shows } from './reading'
import { leaveApp } from './touch'

const journey = useJourney()

/** How the screens write their day. */
const SCREENS = {
  'diary/listDiary': ['12月31日周四', '1月1日周五'],
  'diary/calendarRecord': ['2026/12/31周四', '2027/01/01周五'],
  'eat/calendarRecord': ['12月31日周四', '1月1日周五'],
  'bill/listBill': ['2026年12月', '2027年01月'],
  'billReimbursement/billReimbursement': ['2026年待报销金额', '2027年待报销金额'],
  'growth/indexGrowth': ['2026-12-31', '2027-01-01'],
  'work/workCalendar': ['2026年12月', '2027年1月'],
  'portionMoney/listRedBag': ['2026', '2027'],
} as const

test('screens that were left open on today show the new day in the morning', async () => {
  const { page } = await journey.signedIn()
  await page.clock.install()
  const setTime = (time: string) => page.clock.setSystemTime(new Date(`${time}+08:00`))
  for (const [path, [evening, morning]] of Object.entries(SCREENS)) {
    await setTime('2026-12-31T21:00')
    await page.goto(`/pages/${path}`)
    await shows(screen(page, path), evening)
    await leaveApp(page, () => setTime('2027-01-01T07:00'))
    await shows(screen(page, path), morning)
  }
})

test('screens that stay visible past midnight, as on a desktop, show the new day, too', async () => {
  const { page } = await journey.signedIn()
  await page.clock.install()
  for (const [path, [evening, morning]] of Object.entries(SCREENS)) {
    await page.clock.setSystemTime(new Date('2026-12-31T23:59:30+08:00'))
    await page.goto(`/pages/${path}`)
    await shows(screen(page, path), evening)
    await page.clock.runFor(31_000)
    await shows(screen(page, path), morning)
  }
})
