import { addDays, dayOf } from '../../model/day'
import diary from '../../server/kinds/diary'
import { longList, timeOf } from './longLists'
import type { Bench } from './run'

const TEXT = '傍晚沿着江走了很久，风里有一点点海的味道。太阳落下去之前，整条江都是橘色的。'

/** Opening and searching a diary of many years. */
export function diaries(bench: Bench) {
  const today = dayOf(new Date())
  return longList(
    bench,
    '日记',
    (call, age) => {
      const content = `<p style="font-size: 14px">第${age}篇。${[5, 15, 25].includes(age) ? '想念' : ''}</p><p>${TEXT.repeat(1 + (age % 12))}</p>`
      diary.ends.appUpdate!({ ...call, input: { time: `${addDays(today, -age)} 08:00:00`, content } })
    },
    async (page, count) => {
      const opens = await timeOf(async () => {
        await page.getByRole('button', { name: '日记' }).click()
        await page.getByText('第0篇').waitFor()
      })
      await page.getByRole('button', { name: '菜单' }).click()
      await page.getByRole('button', { name: '历史日记' }).click()
      await page.getByText(`共 ${count} 篇日记`).waitFor()
      await page.getByPlaceholder('搜索日记内容').last().fill('想念')
      // Nobody types faster.
      await page.waitForTimeout(1000)
      const searched = await timeOf(async () => {
        await page.keyboard.press('Enter')
        await page.getByText(/共 3 篇日记，/).waitFor()
      })
      return { opens, searched }
    },
  )
}
