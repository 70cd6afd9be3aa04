import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { isScreen, routes } from '../app/pages'
import type { Kinds } from '../model/kinds'
import { dayOf, momentOf } from '../model/day'
import type { Call } from '../server/call'
import { fillDemo } from '../server/demo'
import { sql } from '../server/store'
import { type Journey, screen } from './journey'

/* All editors of the app, each with a stored record, for tests of what every editor must do. */

interface Edited {
  path: string
  kind: keyof Kinds
  category?: string
  /** Opens the sheet in which the record is edited. */
  entry?: string
}
/** Categories that have another name in their books. */
const KINDS: Record<string, keyof Kinds> = { drinkClass: 'type', subject: 'type' }
/** Every screen that uses the shared editor, with the kind of record that it edits. */
const editors: Edited[] = [...routes].filter(isScreen).flatMap((address) => {
  const source = readFileSync(`app${address}.vue`, 'utf8')
  const name = /useEditor\((?:formKind\()?(\w+)/.exec(source)?.[1]
  const kind = name && (new RegExp(`(\\w+) as ${name}\\b`).exec(source)?.[1] ?? name)
  return kind
    ? [
        {
          path: address.replace('/pages/', ''),
          kind: KINDS[kind] ?? (kind as keyof Kinds),
          category: /category: '(\w+)'/.exec(source)?.[1],
        },
      ]
    : []
})
/**
 * Other places that edit a record: sheets, by the button that opens them on the record's card or its own screen, and one screen.
 */
const sheets: [path: string, kind: keyof Kinds, entry: string][] = [
  ['classManager/listWorkShift', 'workShift', '编辑'],
  ['classManager/listWorkRule', 'workRule', '编辑'],
  ['sport/sportTypes', 'sportType', '编辑'],
  ['sport/sportPlans', 'sportPlan', '编辑'],
  ['recipe/materials', 'recipeMaterials', '编辑'],
  ['media/mediaDetail', 'video', '修改'],
  ['travel/tripPlan', 'travel', '修改'],
  ['sport/sportCheckin', 'sportLog', ''],
]

/** An editor with the record that it opens, and the address for that. */
export interface StoredEditor extends Edited {
  row: Record<string, unknown>
  query: string
}

/** Opens each editor with one of the most complete demo records, through its address. */
export async function storedEditors(journey: Journey, phones = 4) {
  const { house } = journey
  const { page, id: user } = await journey.signedIn()
  await fillDemo(house, user)
  journey.fill(user, '原来')
  const now = house.clock()
  const call = {
    house,
    store: house.store,
    user,
    now,
    moment: momentOf(now),
    today: dayOf(now),
    input: {},
    writes: true,
  } as unknown as Call
  const storedOf = async (editor: Edited, place: number, all: Edited[]): Promise<StoredEditor> => {
    const { kind, category } = editor
    const { fields } = house.kind(kind).record
    const rows = (await house.kind(kind).rows(call, sql`"userId" = ${user}`)) as unknown as Record<string, unknown>[]
    const filled = (row: object) => Object.values(row).filter(Boolean).length
    const fullest = rows
      .filter((row) => kind !== 'type' || !category || row.category === category)
      .toSorted((a, b) => filled(b) - filled(a))
    // Editors of the same kind run at the same time, so each one has its own record.
    const others = all.slice(0, place).filter((other) => other.kind === kind).length
    const row = fullest[others % fullest.length]!
    // An address can't contain a structure. So the record is read from the server, and its address says what it belongs to.
    const given = Object.entries({ ...row, ...(kind === 'type' && { type: row.category }) }).filter(
      ([name]) => name === 'id' || name === 'type' || fields[name]?.ref,
    )
    return { ...editor, row, query: `?${new URLSearchParams(given.map(([name, value]) => [name, String(value)]))}` }
  }
  const inSheets = sheets.map(([path, kind, entry]) => ({ path, kind, entry }))
  const open = await Promise.all([...editors, ...inSheets].map(storedOf))
  const pages = [page, ...(await Promise.all(Array.from({ length: phones - 1 }, () => page.context().newPage())))]
  /** Uses several pages at once. Returns what was wrong with them. */
  async function tryEach(list: StoredEditor[], attempt: (page: Page, editor: StoredEditor) => Promise<string | undefined | void>) {
    const only = process.env.ONLY ?? ''
    const faults: string[] = []
    const left = list.filter(({ path }) => path.includes(only)).values()
    const takeNext = async (page: Page) => {
      for (const editor of left) {
        const fault = await attempt(page, editor).catch((error: Error) => error.message)
        if (fault) faults.push(`${editor.path}: ${fault}`)
      }
    }
    await Promise.all(pages.map(takeNext))
    return faults
  }
  return { open, tryEach, call }
}

/** An editor's form on this page, with its text fields. */
export function formOf(page: Page, { path, entry, row, query }: StoredEditor) {
  const form = entry ? page.getByRole('dialog').last() : screen(page, path)
  const inputs = form.locator('input:not([readonly], [type=file], [type=search]), textarea, [contenteditable=true]')
  return {
    form,
    inputs,
    /** Some editors have none: leaving them saves. */
    button: form.getByRole('button', { name: /保存|完成|确定|修改/ }).last(),
    async begin() {
      // The form that was saved last is still about to go back by itself.
      await page.evaluate(() => void (history.go = () => {}))
      await page.goto(`/pages/${path}${query}`)
      if (entry) {
        const openers = screen(page, path).getByRole('button', { name: entry, exact: true })
        await openers.first().waitFor()
        const inCard = screen(page, path)
          .getByRole('article')
          .filter({ hasText: String(row.name) })
          .getByRole('button', { name: entry, exact: true })
        // A sheet that was left open is open again.
        if (!(await form.count())) await ((await inCard.count()) ? inCard : openers).first().tap()
      }
      // Two screens may edit the same record. What wasn't saved on one of them is offered on the other.
      const drop = page.getByRole('button', { name: '忽略', exact: true })
      await inputs.first().or(drop).first().waitFor()
      if (await drop.count()) await drop.tap()
      await inputs.first().waitFor()
      await page.waitForLoadState('networkidle')
    },
  }
}
