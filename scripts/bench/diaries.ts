import { addDays, dayOf } from '../../model/day'
import diary from '../../server/books/diary/diary'
import { longList, timeUntil } from './longLists'
import type { Bench } from './run'
import { typing } from './typing'

const TEXT = '傍晚沿着江走了很久，风里有一点点海的味道。太阳落下去之前，整条江都是橘色的。'

/** Writing in a long entry, and opening and searching a diary with many years of entries. */
export function diaries(bench: Bench) {
  const today = dayOf(new Date())
  const keys = typing(bench, '日记', 'updateDiary', '/pages/diary/addDiaryFinal')
  const list = longList(
    bench,
    '日记',
    (call, age) => {
      const content = `<p style="font-size: 14px">第${age}篇。${[5, 15, 25].includes(age) ? '想念' : ''}</p><p>${TEXT.repeat(1 + (age % 12))}</p>`
      diary.handlers.appUpdate!({ ...call, input: { time: `${addDays(today, -age)} 08:00:00`, content } })
    },
    async (page, count) => {
      const opens = await timeUntil(page, '第0篇', () => page.getByRole('button', { name: '日记' }).tap())
      await page.getByRole('button', { name: '菜单' }).tap()
      await page.getByRole('button', { name: '历史日记' }).tap()
      await page.getByText(`共 ${count} 篇日记`).waitFor()
      await page.getByPlaceholder('搜索日记内容').last().fill('想念')
      // Nobody types faster than this.
      await page.waitForTimeout(1000)
      return { opens, searched: await timeUntil(page, '共 3 篇日记，', () => page.keyboard.press('Enter')) }
    },
  )
  return async () => [await keys(), ...(await list())]
}
