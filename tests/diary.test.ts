import { readFileSync } from 'node:fs'
import mammoth from 'mammoth'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { issueToken } from '../server/signIn'
import { sql } from '../server/store'
import { screen, useJourney } from './journey'

const journey = useJourney()

const entriesOf = async (token: string) =>
  (await journey.call('listDiary', {}, { token })).data.map(({ content }: { content: string }) => content.replace(/<[^>]*>/g, ''))

/** Opens the editor for a new entry and types. */
async function write(page: Page, text: string) {
  await screen(page, 'diary/listDiary').getByRole('button', { name: '写日记' }).click()
  const editor = screen(page, 'diary/addDiaryFinal')
  await editor.locator('.ProseMirror').click()
  await page.keyboard.type(text)
  return editor
}

test('an entry is written, found, read, changed, exported and deleted', async () => {
  const { page, token } = await journey.signedIn()
  // Whoever wrote it: it is shown, and nothing in it runs.
  const hostile = `<p onclick="hacked=1">旧信<img src="x" onerror="hacked=1"><svg onload="hacked=1"></svg><script>hacked=1</script></p>`
  await journey.call('updateDiary', { content: hostile, time: '2025-02-28 10:00:00' }, { token })

  await page.getByRole('button', { name: '日记' }).click()
  const list = screen(page, 'diary/listDiary')
  await list.getByText('今天还没有写日记').first().waitFor()
  let editor = await write(page, '河面很安静')
  await editor.getByRole('button', { name: '添加位置' }).click()
  await page.getByPlaceholder('请输入位置信息').fill('河滨路')
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await editor.getByRole('button', { name: '完成' }).click()
  await list.getByText('河面很安静').waitFor()

  await list.getByPlaceholder('搜索日记内容...').fill('安静')
  await list.getByText('河面很安静').click()
  const reader = screen(page, 'common/recordReader')
  await reader.getByText('第 1 篇 / 共 1 篇').waitFor()
  await reader.getByText('河滨路').waitFor()
  await reader.getByRole('button', { name: '编辑' }).click()
  editor = screen(page, 'diary/addDiaryFinal')
  await editor.getByText('河面很安静').click()
  await page.keyboard.press('End')
  await page.keyboard.type('，有风')
  await editor.getByRole('button', { name: '返回' }).click()
  await reader.getByText('河面很安静，有风').waitFor()
  await reader.getByRole('button', { name: '返回' }).click()

  // Without a search the reader steps through all entries, the oldest first.
  await list.getByRole('button', { name: '清除' }).click()
  await list.getByText('河面很安静，有风').click()
  await reader.getByText('第 2 篇 / 共 2 篇').waitFor()
  await reader.getByRole('button', { name: '上一篇' }).click()
  await reader.getByText('旧信').waitFor()
  await reader.getByRole('button', { name: '返回' }).click()

  await list.getByRole('button', { name: '菜单' }).click()
  await page.getByRole('button', { name: '历史日记' }).click()
  const history = screen(page, 'diary/listDiaryHis')
  await history.getByText('共 2 篇日记').waitFor()
  await history.getByPlaceholder('搜索日记内容...').fill('旧')
  await page.keyboard.press('Enter')
  await history.getByText('共 1 篇日记').waitFor()
  expect(await history.locator('mark').allTextContents()).toEqual(['旧'])
  await history.getByRole('button', { name: '返回' }).click()

  await list.getByRole('button', { name: '菜单' }).click()
  await page.getByRole('button', { name: '导出日记' }).click()
  const chooser = screen(page, 'diary/export')
  await chooser.getByRole('checkbox').last().click()
  await chooser.getByRole('checkbox').first().click()
  const download = page.waitForEvent('download')
  await chooser.getByRole('button', { name: '导出选中日记 (2)' }).click()
  const { value: text } = await mammoth.extractRawText({ buffer: readFileSync(await (await download).path()) })
  expect(text).toMatch(/2025年2月28日 周五 10:00\s+旧信[^]*河滨路\s+河面很安静，有风/)

  await chooser.getByText('旧信').click()
  const detail = screen(page, 'diary/diaryDetail')
  await detail.getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '删除日记' }).click()
  await page.getByRole('button', { name: '确认删除' }).click()
  await chooser.getByText('旧信').waitFor({ state: 'detached' })
  expect(await entriesOf(token)).toEqual(['河面很安静，有风'])
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false)
})

test('what was typed survives a killed page, a dead connection and an ended sign-in, and arrives once', async () => {
  const { page, token, id } = await journey.signedIn()
  await page.goto('/pages/diary/listDiary')
  await write(page, '没写完的')
  await page.waitForTimeout(400)
  await page.close()

  const next = await page.context().newPage()
  await next.goto('/pages/diary/listDiary')
  await screen(next, 'diary/listDiary').getByRole('button', { name: '写日记' }).click()
  await next.getByRole('button', { name: '接着写' }).click()
  let editor = screen(next, 'diary/addDiaryFinal')
  await editor.getByText('没写完的').click()
  await next.keyboard.press('End')
  await next.keyboard.type('写完了')
  await next.context().setOffline(true)
  await editor.getByRole('button', { name: '返回' }).click()
  await next.getByText('保存失败，草稿已保留').waitFor()
  expect(await entriesOf(token)).toEqual([])
  await next.context().setOffline(false)
  await screen(next, 'diary/listDiary').getByText('没写完的写完了').waitFor()

  // The next save finds the sign-in ended; the text waits for its user.
  editor = await write(next, '第二篇')
  journey.house.store.run(sql`DELETE FROM "token" WHERE "userId" = ${id}`)
  await editor.getByRole('button', { name: '返回' }).click()
  await next.getByRole('button', { name: '登 录' }).waitFor()
  const fresh = issueToken(journey.house.store, id, new Date())
  await next.evaluate((user) => localStorage.setItem('tessaly:user', user), JSON.stringify({ id, accessToken: fresh, name: '小明' }))
  await next.goto('/pages/diary/listDiary')
  await screen(next, 'diary/listDiary').getByRole('button', { name: '写日记' }).click()
  await next.getByRole('button', { name: '接着写' }).click()
  await editor.getByText('第二篇').waitFor()
  await editor.getByRole('button', { name: '返回' }).click()
  await screen(next, 'diary/listDiary').getByText('第二篇').waitFor()
  expect(await entriesOf(fresh)).toEqual(['第二篇', '没写完的写完了'])
})
