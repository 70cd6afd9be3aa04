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
  const name = /useEditor\((?:formKind\(|[^,]*\? )?(\w+)/.exec(source)?.[1]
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
  ['sport/sportTypes', 'sportType', '编辑'],
  ['sport/sportPlans', 'sportPlan', '编辑'],
  ['recipe/materials', 'recipeMaterials', '编辑'],
  ['media/mediaDetail', 'video', '修改'],
  ['travel/tripPlan', 'travel', '修改'],
  ['sport/sportCheckin', 'sportLog', ''],
]

/**
 * Forms that are opened with buttons, or whose records are on the phone. Each line has the places of one form, for things that
 * must not be mixed up. `target.1` is the id of the user's second target, and "编辑 2" is the second button with this name.
 */
const places = [
  ['classManager/listWorkRule > 添加规则'],
  ['grade/person > 添加'],
  ['classManager/listWorkShift > 添加班次', 'classManager/listWorkShift > 编辑'],
  ['sport/sportTypes > 新增运动类型', 'sport/sportTypes > 编辑'],
  ['sport/sportPlans > 创建计划'],
  ['sport/sportReminders > 新增'],
  ['recipe/materials > 添加主材', 'recipe/materials > 编辑'],
  ['media/mediaDetail?id=video.0 > 记录', 'media/mediaDetail?id=video.1 > 记录'],
  ['media/mediaDetail?id=video.2 > 修改', 'media/mediaDetail?id=video.1 > 修改'],
  ['target/listTarget > 增加进度', 'target/listTarget > 增加进度 2', 'target/listTarget > 减少进度'],
  ['space/goodsDetail?id=goods.0 > 入库', 'space/goodsDetail?id=goods.1 > 入库', 'space/goodsDetail?id=goods.0 > 出库'],
  ['studyPlan/listStudyPlan > 添加任务'],
  ['tenday/tendayList > + 新建目标', 'tenday/tendayList > 上一个 > + 新建目标', 'tenday/tendayList > 编辑目标'],
  ['work/userManager > 添加人员', 'work/userManager > 编辑'],
  ['work/classManager > 添加班次', 'work/classManager > 编辑'],
  ['work/workAdd'],
  ['schoolTimetable/listSchoolTimetable > 新增课程'],
  ['game/otomeDetail?id=otome_games_0 > 记录新的时刻', 'game/otomeDetail?id=otome_games_1 > 记录新的时刻'],
  ['game/otomeCharEdit?gameId=otome_games_0', 'game/otomeCharEdit?gameId=otome_games_1'],
  ['game/otomeEdit', 'game/otomeEdit?id=otome_games_0', 'game/mobileEdit'],
  ['loveTime/loveTime > 记录时间 > 手动'],
  ['sleep/listSleep > 忘了记录'],
  ['travel/tripPlan', 'travel/tripPlan?id=travel.1 > 修改'],
  ['travel/tripPlan?id=travel.0 > 每日计划 > 添加安排 > 景点', 'travel/tripPlan?id=travel.1 > 每日计划 > 添加安排 > 景点'],
  ['weight/listWeight > 记录早', 'weight/listWeight > 记录晚'],
  ['growth/indexGrowth'],
  ['competition/listCompetition'],
  ['me/meService'],
  ['drink/drinkTarget'],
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
  async function tryEach<E extends { path: string }>(list: E[], attempt: (page: Page, editor: E) => Promise<string | undefined | void>) {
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

/** A form for one thing: a new record with what it belongs to, or a stored one. */
export interface Place {
  path: string
  query: string
  /** The buttons that open it. */
  steps: string[]
  /** How many of its fields are secrets, which aren't kept in drafts. */
  secrets: number
}
/** All forms of the app, with their places. The first place of each is a new record. */
export async function everyForm({ open, call }: Awaited<ReturnType<typeof storedEditors>>): Promise<Place[][]> {
  const { house, user } = call
  const idsOf = async (kind: string) => {
    const rows = await house.kind(kind as keyof Kinds).rows(call, sql`"userId" = ${user}`)
    return (rows as unknown as { id: number }[]).map(({ id }) => id)
  }
  async function placeOf(text: string): Promise<Place> {
    const [address = '', ...steps] = text.split(' > ')
    const [path = '', asked = ''] = address.split('?')
    const [named, kind = '', nth = 0] = /(\w+)\.(\d)/.exec(asked) ?? []
    return { path, query: named ? asked.replace(named, String((await idsOf(kind))[+nth])) : asked, steps, secrets: 0 }
  }
  async function placesOf({ path, kind, row, query }: StoredEditor): Promise<Place[]> {
    const { fields } = house.kind(kind).record
    const isGiven = (name: string, value: unknown) => name === 'type' || (fields[name] && !fields[name].stamp && value !== null)
    // The address fills the new form with the values of a stored record, but not with its days.
    const given = Object.entries({ ...row, ...(kind === 'type' && { type: row.category }) })
      .filter(([name, value]) => isGiven(name, value) && !/^\d{4}-\d\d-\d\d/.test(String(value)))
      .map(([name, value]) => [name, String(value).replace(/^(\d\d:\d\d):00$/, '$1')])
    const parent = Object.keys(fields).find((name) => fields[name]!.belongs)
    const others = parent ? (await idsOf(fields[parent]!.ref!)).filter((id) => id !== row[parent]) : []
    const queries = [
      new URLSearchParams(given),
      ...others.slice(0, 1).map((id) => new URLSearchParams([...given.filter(([name]) => name !== parent), [parent!, String(id)]])),
      query.slice(1),
    ]
    const secrets = Object.values(fields).filter(({ sealed }) => sealed).length
    return queries.map((query) => ({ path, query: String(query), steps: [], secrets }))
  }
  return Promise.all([
    ...open.filter(({ entry }) => entry === undefined).map(placesOf),
    ...places.map((texts) => Promise.all(texts.map(placeOf))),
  ])
}

const INPUTS =
  'input:not([readonly], [type=file], [type=search], [type=radio], [type=checkbox], [type=range]), textarea, [contenteditable=true]'

/** Opens a form at one of its places, as it is after the app was started. */
export async function formAt(page: Page, { path, query, steps }: Place) {
  // The form that was saved last is still about to go back by itself.
  await page.evaluate(() => void (history.go = () => {}))
  await page.goto(`/pages/${path}?${query}`)
  const question = page.getByRole('alertdialog', { name: '发现未保存草稿' })
  for (const step of steps) {
    // The question may come before the last step.
    if (steps.indexOf(step)) await page.waitForTimeout(300)
    if (await question.count()) break
    const [, name = '', nth = 1] = /^(.*?)(?: (\d))?$/.exec(step)!
    const named = { name: new RegExp(`^${name.replace(/\W/g, '\\$&')}`) }
    const within = steps.indexOf(step) ? page.locator(`[data-path="/pages/${path}"], [role=dialog]`) : screen(page, path)
    const openers = within.getByRole('button', named).or(within.getByRole('tab', named)).or(within.getByRole('checkbox', named))
    const tap = openers.nth(+nth - 1).tap({ timeout: 10_000 })
    // The question may have come just before the tap.
    await tap.catch(async (error: Error) => {
      if (!(await question.count())) throw error
    })
  }
  const form = steps.length ? page.locator('[role=dialog]').last() : screen(page, path)
  const pad = form.locator('.calculator')
  // Some screens only show the form after the answer.
  await form.locator(INPUTS).or(pad).or(question).first().waitFor({ timeout: 10_000 })
  return {
    form,
    question,
    button: form
      .locator('button.save')
      .or(form.getByRole('button', { name: /^(保存|完成|确定|确认)/ }))
      .last(),
    /** Ends each text with this digit, and adds it to the sum of a keypad. */
    async type(digit: number) {
      for (const input of await form.locator(INPUTS).all()) {
        if (!(await input.isEditable())) continue
        const typed = await input.evaluate((field) => ('value' in field ? String(field.value) : field.textContent!))
        await input.fill(`${typed.replace(/\d$/, '')}${digit}`)
      }
      if (await pad.count())
        for (const key of ['+', String(digit)]) {
          const button = pad.getByRole('button', { name: key, exact: true })
          if (await button.count()) await button.tap()
        }
    },
    /** What it shows: texts, sums, choices and days. */
    shown: () =>
      form.evaluate((form: HTMLElement, INPUTS) => {
        const texts = [...form.querySelectorAll<HTMLInputElement>(INPUTS)].map((field) => field.value ?? field.textContent)
        const others = [...form.querySelectorAll('.calculator [role=status], :checked, [aria-checked=true], [aria-pressed=true]')]
        const days = form.innerText.match(/\d{4}[-/年]\d\d?[-/月]\d\d?/g) ?? []
        return [...texts, ...others.map((one) => (one.ariaLabel ?? '') + one.textContent!.trim()), ...days]
      }, INPUTS),
  }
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
