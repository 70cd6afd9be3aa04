import memo from '../../server/books/memo/memo'
import { longList, timeUntil } from './longLists'
import type { Bench } from './run'
import { SENTENCE, typing } from './typing'

/** Writing in a long memo, and opening and searching a long list of them. */
export function memos(bench: Bench) {
  const keys = typing(bench, '备忘录', 'updateMemo', '/pages/memo/addMemo')
  const list = longList(
    bench,
    '备忘录',
    (call, age) =>
      memo.handlers.appUpdate!({
        ...call,
        input: { title: `第${age}篇`, content: `<p>${[5, 15, 25].includes(age) ? '想念' : ''}${SENTENCE.repeat(1 + (age % 12))}</p>` },
      }),
    async (page, count) => {
      const opens = await timeUntil(page, '第0篇', () => page.getByRole('button', { name: '备忘录' }).tap())
      await page.getByText(`全部备忘 · ${count}条`).waitFor()
      await page.getByPlaceholder('搜索备忘录内容...').tap()
      // Nobody types faster than this.
      await page.waitForTimeout(1000)
      return { opens, searched: await timeUntil(page, '搜索结果 · 3条', () => page.keyboard.insertText('想念')) }
    },
  )
  return async () => [await keys(), ...(await list())]
}
