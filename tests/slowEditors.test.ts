import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { sql } from '../server/store'
import { type StoredEditor, formOf, storedEditors } from './everyEditor'
import { screen, useJourney } from './journey'
import { slowNetwork } from './slowNetwork'

const journey = useJourney()

/** These have no text fields, or only accept a page after the last one that was read. */
const OTHERS = ['habit/habitDetail', 'target/targetBg', 'drink/addDrink', 'read/addReadProcess']

test('what is typed after a tap on save is stored, or the form accepts no more input', async () => {
  const { house } = journey
  const { open, tryEach, call } = await storedEditors(journey, 6)

  async function attempt(page: Page, editor: StoredEditor) {
    const { row, entry } = editor
    const kind = house.kind(editor.kind)
    const stored = () => kind.rows(call, sql`"userId" = ${call.user}`) as unknown as Promise<Record<string, unknown>[]>
    const before = await stored()
    // On a screen, the address opens a new record with the values of the stored one.
    const isNew = entry === undefined
    const { fields } = kind.record
    const given = Object.entries({ ...row, ...(editor.kind === 'type' && { type: row.category }) }).flatMap(([name, value]) =>
      name === 'type' || (fields[name] && !fields[name].stamp && value !== null)
        ? [[name, String(value).replace(/^(\d\d:\d\d):00$/, '$1')]]
        : [],
    )
    const { form, inputs, button, begin } = formOf(page, isNew ? { ...editor, query: `?${new URLSearchParams(given)}` } : editor)
    await begin()
    if (!(await button.count())) return

    const field = inputs.first()
    const noted = await field.evaluateHandle((field) => {
      const text = () => ('value' in field ? String(field.value) : field.textContent!)
      const noted = { shown: text(), said: '' }
      field.addEventListener('input', () => (noted.shown = text()))
      const listen = () => (noted.said = document.querySelector('.toast')?.textContent?.trim() || noted.said)
      new MutationObserver(listen).observe(document.body, { subtree: true, childList: true, characterData: true })
      return noted
    })
    const stem = ((await noted.evaluate(({ shown }) => shown)) || '好').replace(/\d$/, '')
    const isFocused = () => field.evaluate((field) => field === document.activeElement, null, { timeout: 500 }).catch(() => false)
    const net = await slowNetwork(page, { seed: Number(process.env.SEED ?? 5), lost: 0.2, untilTold: 0.1 })
    for (let turn = 0; turn < 150 && (await form.count()); turn++) {
      const { said } = await noted.jsonValue()
      const isTyping = turn < 3 || said
      // Later, the form may be closing. But on a busy machine, the first tap may take its time.
      if (isTyping && !(await isFocused())) await field.tap({ timeout: turn ? 500 : 10_000 }).catch(() => {})
      if (isTyping && (await isFocused())) {
        // After a tap, a key that selects all also opens a menu. If the sheet has just closed, that opens it again from its row.
        await field.selectText({ timeout: 500 }).catch(() => {})
        await page.keyboard.insertText(`${stem}${9 - (turn % 9)}`)
      }
      // A user who is told that the save has failed taps the button again.
      if (!turn) await button.tap()
      if (said.includes('失败')) {
        await noted.evaluate((noted) => (noted.said = ''))
        await button.tap({ timeout: 2000 }).catch(() => {})
      }
      await page.waitForTimeout(200)
    }
    await net.end()

    const { shown, said } = await noted.jsonValue()
    if (await form.count()) return `stays open with “${shown}”, and says “${said}”`
    const plain = (value: unknown) => String(value).replace(/<[^>]*>|\s/g, '')
    const holds = (value: unknown) => plain(value) === plain(shown) || String(value).includes(`"${shown}"`)
    // In the meantime, other editors of the same kind create their own records.
    const isOwn = (one: Record<string, unknown>) =>
      isNew
        ? !before.some(({ id }) => id === one.id) && Object.values(one).some((value) => plain(value).startsWith(plain(stem)))
        : one.id === row.id
    const found = (await stored()).filter(isOwn)
    if (found.length !== 1) return `${found.length} are stored`
    if (!Object.values(found[0]!).some(holds)) return `showed “${shown}”, stored is ${JSON.stringify(found[0])}`
  }
  const faults = await tryEach(
    open.filter(({ path }) => !OTHERS.includes(path)),
    attempt,
  )
  expect(faults).toEqual([])
}, 300_000)

test('a note accepts no more input while it is being saved', async () => {
  const { page, token, id } = await journey.signedIn()
  await journey.call('updateTarget', { name: '跑步', num: 100, step: 1 }, { token })
  await page.goto('/pages/target/listTarget')
  await page.getByRole('button', { name: '增加进度' }).tap()
  const sheet = page.getByRole('dialog')
  const note = sheet.locator('textarea')
  await note.fill('河边')
  await slowNetwork(page)
  await sheet.getByRole('button', { name: '确定' }).tap()
  await page.keyboard.insertText('的路')
  const shown = await note.inputValue()
  await sheet.waitFor({ state: 'detached' })
  expect(journey.house.store.all(sql`SELECT "remark" FROM "targetLog" WHERE "userId" = ${id}`)).toEqual([{ remark: shown }])
})

test('a save ends even if the user goes on typing', async () => {
  const { page, id } = await journey.signedIn()
  await page.goto('/pages/website/addWebsite')
  const editor = screen(page, 'website/addWebsite')
  const field = editor.getByLabel('网址链接')
  await field.fill('https://a.cn/')
  await slowNetwork(page, { seed: 2 })
  await editor.getByRole('button', { name: '添加网址' }).tap()
  await field.tap()
  let shown = ''
  const begin = Date.now()
  while (Date.now() - begin < 15_000 && (await editor.count())) {
    await page.keyboard.insertText('a')
    shown = await field.inputValue({ timeout: 200 }).catch(() => shown)
    await page.waitForTimeout(100)
  }
  expect(await editor.count()).toBe(0)
  expect(journey.house.store.all(sql`SELECT "url" FROM "link" WHERE "userId" = ${id}`)).toEqual([{ url: shown }])
})

test('a text that is left and opened again while it is being sent stays one record', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateSpace', { name: '阁楼' }, { token })
  await page.goto(`/pages/space/addSpace?id=${id}`)
  const form = screen(page, 'space/addSpace')
  const net = await slowNetwork(page, { seed: 10, lost: 0.2 })
  for (const name of ['阁楼一', '阁楼一二', '阁楼一二三']) {
    if (name !== '阁楼一') await page.goForward()
    await form.getByLabel('名称').fill(name)
    await form.getByRole('button', { name: '返回' }).tap()
    await form.waitFor({ state: 'detached' })
  }
  await net.quiet()
  const names = async () => (await journey.call('listSpace', {}, { token })).data.map(({ name }: { name: string }) => name)
  await expect.poll(names, { timeout: 10_000 }).toEqual(['阁楼一二三'])
})
