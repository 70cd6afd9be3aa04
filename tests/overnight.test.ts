import type { Locator, Page } from 'playwright-core'
import { test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows, topButton } from './reading'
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

test('a new form that was left on today in the evening is for the new day, unless more than a category was entered', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  await ask('updateBillType', { name: '交通', type: 1 })
  await ask('updateTypeCommon', { name: '绿茶', category: 'drink' })
  await ask('updateExpenseType', { name: '住宿' })
  const show = await ask('updateVideo', { name: '小镇食堂', type: 1, status: 2 })
  const plan = await ask('updateSavePlan', { name: '备用金', planType: 3, targetAmount: 100 })
  const personId = await ask('updateHeight', { name: '甲', checked: 1 })
  await ask('updateWeight', { personId, time: '2026-12-31', weight: 65.5 })
  await ask('updateWorkShift', { name: '值班' })
  await ask('updateTarget', { name: '读书', num: 10, step: 2 })

  await page.clock.install()
  const setTime = (time: string) => page.clock.setSystemTime(new Date(`${time}+08:00`))
  const tap = (text: string) => page.getByText(text, { exact: true }).or(button(page, text)).last().tap()
  const morning = () => setTime('2027-01-01T07:00')
  // By then, what was entered is on the disk.
  const lateMorning = () => page.waitForTimeout(500).then(morning)
  const nights = {
    open: () => leaveApp(page, morning),
    reloaded: () => lateMorning().then(() => page.reload()),
    async dropped(address: string) {
      await lateMorning()
      await page.goto('/')
      await page.goto(address)
      await tap('恢复')
    },
  }
  /** What is tapped in the evening, what happens to the form overnight, and the day that it then shows. */
  const forms: [path: string, openers: string[], entered: string, night: keyof typeof nights, day: string][] = [
    ['bill/addBill', [], '交通', 'open', '今天'],
    ['bill/addBill', [], '交通', 'reloaded', '今天'],
    ['bill/addBill', [], '8', 'open', '2026/12/31'],
    ['drink/addDrink', [], '绿茶', 'dropped', '今天'],
    ['drink/addDrink', [], '250ml', 'dropped', '2026/12/31'],
    ['billReimbursement/addReimbursement', [], '住宿', 'open', '2027年01月01日'],
    ['bodyCircumference/addBodyCircumference', [], '', 'open', '2027年01月01日'],
    ['poop/addPoop', [], '', 'open', '01月01日07:00'],
    ['poop/addPoop', [], '困难', 'reloaded', '12月31日21:00'],
    [`media/mediaDetail?id=${show}`, ['记录'], '', 'open', '2027-01-01'],
    [`saveMoney/saveMoneyBookDetail?id=${plan}`, ['添加记录'], '', 'open', '2027-01-01'],
    ['weight/listWeight', ['记录早上'], '', 'open', '2027-01-010.0kg'],
    ['target/listTarget', ['增加进度'], '', 'open', '2027-01-0107:00:00'],
    ['eat/addEat', [], '', 'open', '2027/01/01周五07:00'],
    ['studyPlan/addStudyPlan', [], '', 'open', '2027-01-01结束时间*2027-01-31'],
    ['sport/sportCheckin', [], '', 'open', '2027-01-01开始时间07:00结束日期2027-01-01结束时间07:30'],
    ['classManager/addWorkHours', [], '值班', 'dropped', '2026-12-31'],
    // These are opened for a day of the calendar, which happens to be today.
    ['weight/hisWeight', ['日历', '添加', '早上'], '', 'open', '2026-12-3165.5kg'],
    ['eat/addEat?time=2026-12-31 21:00:00', [], '', 'open', '2026/12/31周四21:00'],
  ]
  for (const [path, openers, entered, night, day] of forms) {
    await setTime('2026-12-31T21:00')
    await page.goto(`/pages/${path}`)
    for (const text of [...openers, entered].filter(Boolean)) await tap(text)
    const form = openers.length ? page.getByRole('dialog').last() : screen(page, path.split('?')[0]!)
    await form.waitFor()
    await nights[night](`/pages/${path}`)
    await shows(form, day)
    if (!entered) continue
    await topButton(page, '返回').tap()
    await tap('离开')
  }
})

/** Each list with its form, how to fill it, how to open it again for what was saved, and how the list shows the year of that. */
const LISTS: [string, string, (form: Locator) => Promise<void>, (page: Page) => Promise<void>, (year: number) => string][] = [
  [
    'bill/listBill',
    'bill/addBill',
    (form) => button(form, '5').tap(),
    async (page) => {
      await screen(page, 'bill/listBill').locator('.bill').tap()
      await button(page, '编辑').tap()
    },
    (year) => `${year}年01月今支出5.00`,
  ],
  [
    'billReimbursement/billReimbursement',
    'billReimbursement/addReimbursement',
    (form) => form.getByLabel('报销金额').fill('5'),
    (page) => screen(page, 'billReimbursement/billReimbursement').getByText('交通').tap(),
    (year) => `${year}年待报销金额¥5.00`,
  ],
  [
    'bodyCircumference/listBodyCircumference',
    'bodyCircumference/addBodyCircumference',
    (form) => form.getByLabel('腰围').fill('80'),
    async (page) => {
      await page.getByText('2026-01-01').tap()
      await page.getByText('编辑记录').tap()
    },
    (year) => `${year}年01月总记录1`,
  ],
]

test.each(LISTS)('%s goes to the year of what was saved', async (path, formPath, fill, edit, shown) => {
  const { page } = await journey.signedIn()
  await page.clock.setSystemTime('2027-01-01T09:00:00+08:00')
  const [list, form] = [screen(page, path), screen(page, formPath)]
  const save = () => form.getByRole('button', { name: /^(完成|保存)$/ }).tap()
  async function chooseYear(year: number) {
    await form.getByRole('button', { name: /日期/ }).tap()
    const wheels = page.getByRole('dialog').filter({ has: page.locator('.wheels') })
    await wheels.getByText(`${year}年`).tap()
    await button(wheels, '确定').tap()
    await wheels.waitFor({ state: 'detached' })
  }
  await page.goto(`/pages/${path}`)
  await list.getByRole('button', { name: /^(记一笔|添加报销|记录)$/ }).tap()
  await fill(form)
  await chooseYear(2026)
  // The list below is only built again when the form closes.
  await page.reload()
  await save()
  await shows(list, shown(2026))

  await edit(page)
  await chooseYear(2027)
  await save()
  await form.waitFor({ state: 'detached' })
  if (path === 'bill/listBill') await page.goBack()
  await shows(list, shown(2027))
})

test("what was begun in the evening and saved right after waking is in the list's period, too", async () => {
  const { page } = await journey.signedIn()
  await page.clock.setSystemTime('2026-12-31T21:00:00+08:00')
  const [list, form] = [screen(page, 'billReimbursement/billReimbursement'), screen(page, 'billReimbursement/addReimbursement')]
  await page.goto('/pages/billReimbursement/billReimbursement')
  await button(list, '添加报销').tap()
  await form.getByLabel('报销金额').fill('5')
  await leaveApp(page, () => page.clock.setSystemTime('2027-01-01T07:00:00+08:00'))
  await button(form, '保存').tap()
  await form.waitFor({ state: 'detached' })
  await shows(list, '2026年待报销金额¥5.00')
})
