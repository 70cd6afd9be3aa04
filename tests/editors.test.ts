import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { isScreen, routes } from '../app/pages'
import type { Kinds } from '../model/kinds'
import type { Call } from '../server/call'
import { fillDemo } from '../server/demo'
import { type Sql, sql } from '../server/store'
import { screen, useJourney } from './journey'

const journey = useJourney()

test('the save button of a long form is in sight on the smallest phone', async () => {
  const { page } = await journey.signedIn()
  await page.setViewportSize({ width: 320, height: 568 })
  for (const editor of ['tarbar/addTimeLine', 'asset/addAsset', 'website/addWebsite']) {
    await page.goto(`/pages/${editor}`)
    const { y, height } = (await page.locator('.save').boundingBox())!
    expect(y + height, editor).toBeLessThanOrEqual(568)
  }
})

/** Every screen on the shared editor, with the kind that it edits. */
const editors = [...routes].filter(isScreen).flatMap((address) => {
  const source = readFileSync(`app${address}.vue`, 'utf8')
  const name = /useEditor\((\w+)/.exec(source)?.[1]
  const kind = name && (new RegExp(`(\\w+) as ${name}\\b`).exec(source)?.[1] ?? name)
  return kind ? [{ path: address.replace('/pages/', ''), kind: kind as keyof Kinds, category: /category: '(\w+)'/.exec(source)?.[1] }] : []
})
/** They change nothing, hold nothing that can be typed, or ask first which days are meant. */
const WITHOUT_TEXT = ['habit/habitDetail', 'target/targetBg', 'drink/addDrink', 'read/addReadProcess', 'tarbar/addTimeLine']

test('whoever changes one field of a record sends that field alone: another device may have changed the rest', async () => {
  const { house } = journey
  const { page, id: user } = await journey.signedIn()
  await fillDemo(house, user)
  journey.fill(user, '原来')
  const call = { house, store: house.store, user, now: house.clock(), input: {}, writes: true } as unknown as Call
  const faults: string[] = []

  async function tryEditor(page: Page, { path, kind, category }: (typeof editors)[number]) {
    const { fields, together = [] } = house.kind(kind).record
    const rows = (await house.kind(kind).rows(call, sql`"userId" = ${user}`)) as unknown as Record<string, unknown>[]
    const filled = (row: object) => Object.values(row).filter(Boolean).length
    const row = rows.filter((row) => kind !== 'type' || !category || row.category === category).toSorted((a, b) => filled(b) - filled(a))[0]
    // No address holds a structure: such a record is read from the server, and its address names what it belongs to.
    const isPlain = !Object.values(row!).some((value) => value && typeof value === 'object')
    const whole = { ...row, ...(kind === 'type' && { type: row!.category }) }
    const given = Object.entries(whole).filter(([name]) => isPlain || name === 'id' || fields[name]?.ref)
    const query = given.map(([name, value]) => [name, String(value)])
    await page.goto(`/pages/${path}?${new URLSearchParams(query)}`)
    const form = screen(page, path)
    const field = form.locator('input:not([readonly], [type=file]), textarea, [contenteditable=true]').first()
    const isRich = await field.evaluate((element) => element.matches('[contenteditable]'))
    await field.fill((isRich ? await field.innerText() : await field.inputValue()) + '1')

    const request = page.waitForRequest((request) => /app(Update|Edit|Recharge)/.test(request.url()))
    const button = form.getByRole('button', { name: /保存|完成|确定|修改/ }).last()
    // Without one, leaving saves.
    await ((await button.count()) ? button.tap() : page.goBack())
    const sent = (await request).postDataJSON() as Record<string, unknown>
    // What was empty may get the value that the form offers, if nobody has given another one meanwhile.
    const isOffered = (name: string) => [null, '', 0].includes(row![name] as null) && name in Object(sent.was)
    const changed = Object.keys(sent).filter((name) => fields[name] && !isOffered(name))
    const groups = new Set(changed.map((name) => together.find((group) => group.includes(name)) ?? name))
    if (groups.size > 1) faults.push(`${path} sends ${changed.join()}`)
  }

  const open = editors.filter(({ path }) => !WITHOUT_TEXT.includes(path))
  const pages = [page, ...(await Promise.all(Array.from({ length: 3 }, () => page.context().newPage())))]
  await Promise.all(
    pages.map(async (page, turn) => {
      // A form that can't be saved stays open, and doesn't take the next one back with it.
      await page.route(/app(Update|Edit|Recharge)/, (route) => route.abort())
      for (const editor of open.filter((_, i) => i % pages.length === turn))
        await tryEditor(page, editor).catch((error: Error) => faults.push(`${editor.path}: ${error.message}`))
    }),
  )
  expect(faults, 'Send `page.body()`; what the server wants otherwise than the form holds it is an argument of it.').toEqual([])
}, 300_000)

test('so do the sheets and screens that edit without the shared editor', async () => {
  const { house } = journey
  const { page, id: user } = await journey.signedIn()
  await fillDemo(house, user)
  const idOf = (rows: Sql) => house.store.one<{ id: number }>(sql`SELECT "id" FROM ${rows} AND "userId" = ${user}`)!.id
  await page.route(/appUpdate$/, (route) => route.abort())
  for (const [path, entry, field, sent] of [
    ['classManager/listWorkShift', /^编辑$/, '班次名称', 'name'],
    [`media/mediaDetail?id=${idOf(sql`"video" WHERE "id" IN (SELECT "videoId" FROM "videoLog")`)}`, /^编辑$/, '备注', 'remark'],
    [`sport/sportCheckin?id=${idOf(sql`"sportLog" WHERE "planDetailId" IS NOT NULL`)}`, '', '备注', 'remark'],
  ] as const) {
    await page.goto(`/pages/${path}`)
    const form = screen(page, path.split('?')[0]!)
    if (entry) await form.getByRole('button', { name: entry }).first().tap()
    await page.getByRole('textbox', { name: field }).last().fill('1.5')
    const request = page.waitForRequest(/appUpdate$/)
    await page
      .getByRole('button', { name: /^(保存|确认)/ })
      .last()
      .tap()
    const { id: _, userId: __, planId: ___, videoId: ____, ...fields } = (await request).postDataJSON() as Record<string, unknown>
    expect(Object.keys(fields), path).toEqual([sent])
  }
})

test('a form that was filled in is not left without a question, by arrow or back key; a saved or untouched one is', async () => {
  const { page } = await journey.signedIn()
  await page.getByRole('button', { name: '份子钱' }).tap()
  const list = screen(page, 'portionMoney/listRedBag')
  const form = screen(page, 'portionMoney/addPortionMoney')
  const back = form.getByRole('button', { name: '返回' })
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).last().tap()
  const open = () => list.getByRole('button', { name: '记录送礼' }).tap()
  await open()
  await back.tap()
  await expect.poll(() => form.count()).toBe(0)

  await open()
  await form.getByLabel('姓名').fill('王芳')
  await back.tap()
  await tap('继续编辑')
  await page.goBack()
  await tap('继续编辑')
  expect(await form.getByLabel('姓名').inputValue()).toBe('王芳')
  await page.reload()
  await expect.poll(() => form.getByLabel('姓名').inputValue()).toBe('王芳')
  await back.tap()
  await tap('离开')
  await expect.poll(() => form.count()).toBe(0)

  await open()
  await form.getByLabel('姓名').fill('王芳')
  await form.getByLabel('金额').fill('600')
  await tap('保存')
  await expect.poll(() => form.count()).toBe(0)
  await list.getByText('王芳').waitFor()
})
