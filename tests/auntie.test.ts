import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button } from './reading'

const NOW = new Date('2024-03-20T09:00:00+08:00')
const journey = useJourney({ clock: () => NOW })

async function begin(isSetUp: boolean) {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  await page.clock.install({ time: NOW })
  if (isSetUp) await ask('updateMenstrual', { days: 5, intervalDays: 28, lastDay: '2024-03-02' })
  await page.goto(isSetUp ? '/pages/auntie/listAuntie' : '/')
  const list = screen(page, 'auntie/listAuntie')
  const day = (date: string) => list.locator(`.ring-page:not([inert]) [data-day="2024-${date}"]`)
  const phases = (...dates: string[]) =>
    expect.poll(() => Promise.all(dates.map((date) => day(date).locator('.figures').getAttribute('title'))))
  async function open(name: string) {
    await button(list, '设置').tap()
    await button(page, name).tap()
  }
  async function type(label: string, text: string) {
    await list.getByLabel(label).tap()
    await list.getByLabel(label).fill(text)
  }
  return { page, ask, list, day, phases, open, type, stored: () => expect.poll(() => ask('listMenstrualRecords')) }
}

test('from the first setup to a recorded period, the calendar, the statistics and the year match, and a reset deletes everything', async () => {
  const { page, ask, list, day, phases, open, type, stored } = await begin(false)
  await page.getByText('生理期', { exact: true }).tap()
  await button(page, '下一步').tap()
  await page.getByText('29天').tap()
  await button(page, '下一步').tap()
  await page.reload()
  await page.getByText('19日').tap()
  await button(page, '完成设置').tap()
  await phases('03-18', '03-19', '03-20', '03-21', '03-24', '03-29').toEqual([null, '月经期', '月经期', '预测期', '安全期', '排卵期'])
  expect(await ask('listMenstrual')).toMatchObject([{ days: 5, intervalDays: 29, lastDay: '2024-03-19' }])

  await day('03-15').tap()
  await list.getByRole('switch', { name: '月经来了' }).tap()
  await phases('03-14', '03-15', '03-19', '03-30').toEqual([null, '月经期', '月经期', '排卵日'])
  await day('03-19').tap()
  await list.getByRole('radiogroup', { name: '流量' }).getByRole('radio', { name: '3星' }).tap()
  await type('基础体温', '37.3')
  await list.getByRole('switch', { name: '月经走了' }).tap()
  await phases('03-19', '03-20').toEqual(['月经期', '安全期'])
  await stored().toMatchObject([{ isMenstrual: 1 }, { time: '2024-03-19', goMenstrual: 1, flowRate: 3, temperature: 37.3 }])
  await day('03-21').tap()
  await list.getByText('未来时间不可记录哦').waitFor()

  await day('03-20').tap()
  await type('基础体温', '36.2')
  await open('月统计')
  await page.getByRole('tab', { name: '体温' }).tap()
  await page.getByText('偏高').waitFor()
  await page.getByText('偏低').waitFor()
  await button(screen(page, 'auntie/count'), '返回').tap()
  await open('年总览')
  await expect.poll(() => page.locator('time.on').allTextContents()).toEqual(['15经期', '16经期', '17经期', '18经期', '19经期'])
  await button(screen(page, 'auntie/countYear'), '返回').tap()

  await day('03-20').tap()
  await page.route('**/menstrualRecords/appUpdate', (route) => route.abort())
  await type('心情记录', '重置之前')
  await open('经期管理')
  await page.getByText('14天').waitFor()
  await page.unrouteAll()
  await button(page, '重置经期').tap()
  await button(page, '确定重置').tap()
  await list.waitFor({ state: 'detached' })
  await page.goto('/pages/auntie/listAuntie')
  await list.getByLabel('心情记录').tap()
  await stored().toEqual([])
})

test('a note survives a visit to another screen, an invalid temperature, a lost connection and a reload', async () => {
  const { page, list, day, phases, type, stored } = await begin(true)
  await type('心情记录', '第一条')
  await type('基础体温', '365')
  await list.getByRole('button', { name: '月经期 预测期' }).tap()
  await stored().toMatchObject([{ time: '2024-03-20', remark: '第一条', temperature: null }])
  await button(screen(page, 'auntie/auntieIntro'), '返回').tap()

  await day('03-19').tap()
  await type('心情记录', '没有网络')
  await page.route('**/prod-api/modules/menstrual*/**', (route) => route.abort())
  await button(list, '上个月').tap()
  await button(list, '下个月').tap()
  await button(list, '下个月').tap()
  await list.getByText('预测加载失败').waitFor()
  await phases('04-05', '04-25').toEqual([null, null])
  await page.unrouteAll()
  await page.reload()
  await stored().toMatchObject([{ time: '2024-03-19', remark: '没有网络' }, { remark: '第一条' }])

  await type('心情记录', '离开时')
  await button(list, '返回').tap()
  await stored().toMatchObject([{ remark: '没有网络' }, { remark: '离开时' }])
})

test('if the calendar stays open overnight, it marks the new day', async () => {
  const { page, list, type, stored } = await begin(true)
  await page.clock.setFixedTime('2024-03-19T23:00:00+08:00')
  await page.reload()
  await type('心情记录', '晚安')
  await list.getByRole('button', { name: '月经期 预测期' }).tap()
  await page.clock.setFixedTime(NOW)
  await button(screen(page, 'auntie/auntieIntro'), '返回').tap()
  await list.getByText('0/100').waitFor()
  await list.getByRole('switch').tap()
  await stored().toMatchObject([
    { time: '2024-03-19', remark: '晚安', isMenstrual: 0 },
    { time: '2024-03-20', isMenstrual: 1 },
  ])
})

test('if two phones write notes for the same day, the user is asked, and other days can still be saved', async () => {
  const { page, ask, list, day, type, stored } = await begin(true)
  const here = '这里写的'.repeat(15)
  const there = () => ask('updateMenstrualRecords', { time: '2024-03-20', remark: '那边写的'.repeat(15) })
  const question = page.getByRole('alertdialog', { name: '这条记录刚在别处改过' })
  const remark = () => stored().toMatchObject([{ time: '2024-03-19', remark: '昨天' }, { remark: here }])
  await type('心情记录', here)
  await there()
  await day('03-19').tap()
  await button(question, '保存这里的').tap()
  await type('心情记录', '昨天')
  await button(list, '返回').tap()
  await remark()

  // If the user has already left, the question appears when the day is opened again.
  await page.goto('/pages/auntie/listAuntie')
  await type('心情记录', '又改过')
  await page.route('**/menstrualRecords/appUpdate', (route) => route.abort())
  await button(list, '返回').tap()
  await list.waitFor({ state: 'detached' })
  await there()
  await page.unrouteAll()
  await page.goto('/pages/auntie/listAuntie')
  await button(question, '用那边的').tap()
  await expect.poll(() => list.getByLabel('心情记录').inputValue()).toMatch(/^那边/)
})
