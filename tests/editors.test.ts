import type { Locator, Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { storedAs } from '../model/editable'
import type { OperationName } from '../model/operations'
import { name, sql } from '../server/store'
import { formOf, storedEditors } from './everyEditor'
import { screen, useJourney } from './journey'
import { UNTIL_TOLD } from './slowNetwork'

const journey = useJourney()

test('the save button of a long form is visible on the smallest phone', async () => {
  const { page } = await journey.signedIn()
  await page.setViewportSize({ width: 320, height: 568 })
  for (const editor of ['tarbar/addTimeLine', 'asset/addAsset', 'website/addWebsite']) {
    await page.goto(`/pages/${editor}`)
    const { y, height } = (await page.locator('.save').boundingBox())!
    expect(y + height, editor).toBeLessThanOrEqual(568)
  }
})

/** These have no text fields, or first ask which days are meant. */
const WITHOUT_TEXT = ['habit/habitDetail', 'target/targetBg', 'drink/addDrink', 'tarbar/addTimeLine']
/** Fields that follow from the first one. */
const FOLLOWING: Record<string, number> = { 'classManager/addWorkHours': 1, 'sport/sportCheckin': 1 }
/** These records can be added or deleted, but not edited. */
const ENTRIES = ['read/addReadProcess']

test('every editor saves what it shows: after a lost reply, after clearing a field, and after a change on another device', async () => {
  const { house } = journey
  const { open, tryEach, call } = await storedEditors(journey)

  const faults = await tryEach(
    open.filter(({ path }) => ![...WITHOUT_TEXT, ...ENTRIES].includes(path)),
    async (page, editor) => {
      const { path, kind, row } = editor
      const { fields, together = [] } = house.kind(kind).record
      const id = row.id as number
      const { form, inputs, button, begin } = formOf(page, editor)
      const stored = () => house.kind(kind).read(call, id) as unknown as Record<string, unknown>
      const said = Object.keys(fields).filter((name) => !fields[name]!.stamp && name !== 'eventIds')
      /** The fields that form one value with this one. */
      const valueOf = (name: string) => together.find((group) => group.includes(name)) ?? [name]
      /** The values that have changed. */
      const changed = (before: Record<string, unknown>) => {
        const now = stored()
        const names = said.filter((name) => JSON.stringify(now[name]) !== JSON.stringify(before[name]))
        return [...new Set(names.map((name) => valueOf(name)[0]!))]
      }
      /**
       * Saves, and waits until the server has done so. If the record has changed in the meantime, the form sends twice. If there
       * is no button, leaving the screen saves.
       */
      async function save(isLost = false) {
        const isWrite = /app(Update|Edit|Recharge)/
        // If the phone knows that it has no connection, it doesn't send the request again.
        await page.evaluate((isThere) => Object.defineProperty(navigator, 'onLine', { configurable: true, get: () => isThere }), !isLost)
        if (isLost) await page.route(isWrite, (route) => route.fetch().then(() => route.abort()), { times: 1 })
        const answered = isLost
          ? page.waitForEvent('requestfailed', { predicate: (request) => isWrite.test(request.url()), timeout: 5000 })
          : page.waitForResponse(async (reply) => isWrite.test(reply.url()) && (await reply.json()).code !== 409, { timeout: 5000 })
        const over = answered.then(
          () => true,
          () => false,
        )
        await ((await button.count()) ? button.tap() : page.goBack())
        const isSent = await over
        // A form closes by itself after it was saved. The first reply may contain the record as another device has changed it.
        if (isSent && !isLost) await form.waitFor({ state: 'detached', timeout: 4000 }).catch(() => {})
        await page.waitForTimeout(300)
        return isSent
      }
      const found: string[] = []
      const before = stored()
      async function putBack(input: Locator, typed: string, other: string) {
        await input.fill(other)
        await save(true)
        await input.fill(typed)
        await save()
        // The first reply may contain the record as another device has changed it.
        await expect
          .poll(() => changed(before), { timeout: 4000 })
          .toEqual([])
          .catch(() => {})
        const left = changed(before)
        if (left.length) found.push(`“${other}” put back to “${typed}” after a lost reply changes ${left.join()}`)
      }

      await begin()
      const hasButton = (await button.count()) > 0
      const first = inputs.first()
      const isRich = await first.evaluate((element) => element.matches('[contenteditable]'))
      const typed = isRich ? await first.innerText() : await first.inputValue()
      if (hasButton && !isRich) await putBack(first, typed, `${typed}1`)
      if (hasButton && (await inputs.count()) > 1) {
        await begin()
        const last = inputs.last()
        if (await last.evaluate((element) => !element.matches('[contenteditable]'))) await putBack(last, await last.inputValue(), '')
      }

      // In the meantime, another device writes a note.
      const isNote = (name: string) => ['remark', 'comment', 'title', 'note'].includes(name) && storedAs(fields[name], '别处写的')
      const note = said.find((name) => fields[name]!.column === 'TEXT' && isNote(name))
      await begin()
      if (note && (await inputs.count()) > 1) {
        house.kind(kind).change(call, id, { [note]: '别处写的' })
        await first.fill(isRich ? `${typed}2` : `${typed}2`.slice(-Number((await first.getAttribute('maxlength')) ?? 99)))
        const isSent = await save()
        const now = changed(before)
        if (isSent && !now.includes(note)) found.push(`${note} from another device is taken back`)
        if (isSent && now.length > 2 + (FOLLOWING[path] ?? 0)) found.push(`one change became ${now.join()}`)
      }

      if (hasButton) {
        await begin()
        const again = stored()
        const last = inputs.last()
        const isFilled = await last.evaluate((field: HTMLInputElement) => !!(field.value ?? field.textContent))
        await last.fill('')
        if ((await save()) && isFilled) {
          const now = changed(again)
          const isEmpty = (value: unknown, name: string) => !value || value === fields[name]!.empty || /:(""|null)/.test(String(value))
          const isEmptied = now.length > 1 || now.flatMap(valueOf).some((name) => isEmpty(stored()[name], name))
          if (now.length > 2 || !isEmptied)
            found.push(`an emptied field became ${now.map((name) => `${name} ${String(stored()[name])}`).join()}`)
        }
      }
      return found.join('; ')
    },
  )
  expect(
    faults,
    'Save with `saveForm`; what the server wants otherwise than the form holds it is its second argument, and `shownOf` turns it back.',
  ).toEqual([])
}, 900_000)

test('if an editor asks for its record again after a lost connection, a late reply to the first request replaces nothing', async () => {
  const { page, token } = await journey.signedIn()
  const made = async (name: OperationName, data: object) => (await journey.call(name, data, { token })).data as number
  const sportId = await made('updateSportType', { name: '跑步' })
  const run = { sportId, startTime: '2027-01-12 07:00:00', endTime: '2027-01-12 07:30:00' }
  const editors = [
    ['countdownDay/addCountdownDay', '事件名称', await made('updateEvent', { eventName: '旧名字', time: '2026-05-01' })],
    ['diary/addDiaryFinal', '正文', await made('updateDiary', { content: '<p>旧段落</p>' })],
    ['sport/sportCheckin', '运动时长', await made('updateSportLog', run)],
  ] as const
  async function attempt([path, label, id]: (typeof editors)[number], isLost: boolean) {
    const phone = await page.context().newPage()
    let [isThere, held] = [false, undefined as Route | undefined]
    await phone.route(/prod-api|\/$/, (route) => {
      if (isThere) return route.continue()
      if (held || !/detail/i.test(route.request().url())) return route.abort()
      held = route
    })
    await phone.goto(`/pages/${path}?id=${id}`)
    await phone.getByText('加载失败').waitFor()
    isThere = true
    const field = screen(phone, path).getByRole('textbox', { name: label })
    await field.tap()
    await phone.keyboard.press('ControlOrMeta+A')
    await phone.keyboard.type('45')
    await (isLost ? held!.abort() : held!.continue())
    await held!.request().response()
    await phone.waitForTimeout(500)
    const shown = await field.evaluateAll(([field]) => field && ('value' in field ? field.value : field.textContent))
    return shown === '45' ? [] : [`${path} shows ${shown}`]
  }
  const faults = await Promise.all([true, false].flatMap((isLost) => editors.map((editor) => attempt(editor, isLost))))
  expect(faults.flat()).toEqual([])
})

test("a form that wasn't changed can be left without a question", async () => {
  const { open, tryEach } = await storedEditors(journey)
  const isLeft = async (page: Page, path: string, query: string) => {
    await page.goto(`/pages/${path}${query}`)
    await screen(page, path).waitFor()
    await page.waitForLoadState('networkidle')
    await page.goBack()
    await expect.poll(() => Promise.all([screen(page, path).count(), page.getByRole('alertdialog').count()]).then(String)).not.toBe('1,0')
    return !(await page.getByRole('alertdialog', { name: '还没有保存' }).count())
  }
  const screens = open.filter(({ entry }) => !entry)
  const faults = await tryEach(screens, async (page, { path, query, row }) => {
    const parents = new URLSearchParams(query)
    parents.delete('id')
    for (const name of Object.keys(row)) if (!/Id$|^type$/.test(name)) parents.delete(name)
    return [!(await isLeft(page, path, query)) && 'a stored one asks', !(await isLeft(page, path, `?${parents}`)) && 'a new one asks']
      .filter(Boolean)
      .join()
  })
  expect(faults, 'Use `offer` for values that the form fills in by itself.').toEqual([])
}, 300_000)

test("a changed form can't be left without a question, neither with the arrow nor with the back key, but a saved or unchanged one can", async () => {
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

test('a user who goes back during a save is told, and the question closes when the form or sheet does', async () => {
  const { page } = await journey.signedIn()
  for (const [path, add, fields] of [
    ['portionMoney/listRedBag', '记录送礼', { 姓名: '王芳', 金额: '600' }],
    ['classManager/listWorkShift', '添加班次', { 班次名称: '夜班' }],
  ] as const) {
    await page.goto(`/pages/${path}`)
    await page.getByRole('button', { name: add }).tap()
    for (const [label, value] of Object.entries(fields)) await page.getByLabel(label).fill(value)
    let arrive = () => {}
    const late = new Promise<void>((done) => (arrive = done))
    await page.route('**/appUpdate', (route) => late.then(() => route.continue()))
    await page.getByRole('button', { name: '保存', exact: true }).last().tap()
    await page.goBack()
    const question = page.getByRole('alertdialog', { name: '正在保存' })
    await question.waitFor()
    arrive()
    await page.getByLabel(Object.keys(fields)[0]!).waitFor({ state: 'detached' })
    await question.waitFor({ state: 'detached' })
    await page.getByText(Object.values(fields)[0]!).waitFor()
  }
})

test('the back key closes a saved form only once, even if it is pressed while the list below is still loading', async () => {
  const { page } = await journey.signedIn()
  await page.getByRole('button', { name: '份子钱' }).tap()
  const [list, form] = [screen(page, 'portionMoney/listRedBag'), screen(page, 'portionMoney/addPortionMoney')]
  const open = () => list.getByRole('button', { name: '记录送礼' }).tap()
  await open()
  await form.getByLabel('姓名').fill('王芳')
  await form.getByLabel('金额').fill('600')
  let arrive = () => {}
  const late = new Promise<void>((done) => (arrive = done))
  await page.route('**/appList?*', (route) => late.then(() => route.continue()))
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 60_000)
  await Promise.all([page.waitForRequest('**/appList?*'), form.getByRole('button', { name: '保存', exact: true }).last().tap()])
  // The form closes after a second, and then waits a little for the list.
  await page.clock.runFor(1100)
  await page.goBack()
  await page.clock.resume()
  await form.waitFor({ state: 'detached' })
  arrive()
  await list.getByText('王芳').waitFor()
  await open()
  await form.waitFor()
})

test('if the save of a form fails after the user has left, the form is offered again', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/classManager/listWorkShift')
  const name = page.getByRole('dialog').getByLabel('班次名称')
  for (const arrives of [false, true]) {
    let answer = () => {}
    const late = new Promise<void>((done) => (answer = done))
    await page.route('**/appUpdate', (route) => late.then(() => (arrives ? route.continue() : route.abort())), UNTIL_TOLD)
    await page.getByRole('button', { name: '添加班次' }).tap()
    await name.fill('夜班')
    await page.getByRole('button', { name: '保存', exact: true }).tap()
    await page.goBack()
    await page.getByRole('button', { name: '离开' }).tap()
    await name.waitFor({ state: 'detached' })
    answer()
    await page.getByText(arrives ? '保存成功' : '网络请求失败').waitFor()
    await page.getByRole('button', { name: '添加班次' }).tap()
    if (!arrives) {
      // Who has left again at once isn't asked on the screen below.
      await page.goBack()
      await name.waitFor({ state: 'detached' })
      await page.waitForTimeout(300)
      expect(await page.getByRole('button', { name: '恢复' }).count()).toBe(0)
      await page.getByRole('button', { name: '添加班次' }).tap()
      await page.getByRole('button', { name: '恢复' }).tap()
    }
    await expect.poll(() => name.inputValue()).toBe(arrives ? '' : '夜班')
    await page.goBack()
    if (!arrives) await page.getByRole('button', { name: '离开' }).tap()
    await name.waitFor({ state: 'detached' })
  }
})

test('a new record whose reply got lost is corrected and not created twice, but the same values from another form are another record', async () => {
  const { page, token } = await journey.signedIn()
  const names = async () =>
    (await journey.call('listWorkShift', {}, { token })).data
      .filter(({ userId }: { userId: number }) => userId)
      .map(({ name }: { name: string }) => name)
  const sheet = page.getByRole('dialog')
  const name = sheet.getByLabel('班次名称')
  const save = () => sheet.getByRole('button', { name: '保存' }).tap()
  await page.route('**/workShift/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await page.goto('/pages/classManager/listWorkShift')
  const add = () => page.getByRole('button', { name: '添加班次' }).tap()
  await add()
  await name.fill('夜斑')
  await save()
  await page.getByText('网络请求失败').waitFor()
  // What the user has typed is still there after a reload, and still belongs to the same record.
  await page.reload()
  await name.fill('夜班')
  await save()
  await sheet.waitFor({ state: 'detached' })
  expect(await names()).toEqual(['夜班'])

  await add()
  await name.fill('夜班')
  await save()
  await sheet.waitFor({ state: 'detached' })
  expect(await names()).toEqual(['夜班', '夜班'])
})

test("the same is true for entries that can't be edited: a reading session, a change of stock, a step", async () => {
  const { page, token, id: user } = await journey.signedIn()
  const made = async (name: OperationName, data: object) => (await journey.call(name, data, { token })).data as number
  const book = await made('updateBook', { name: '活着', author: '余华', totalPage: 200 })
  const goods = await made('updateGoods', { name: '牛奶', num: 0 })
  await made('updateTarget', { name: '跑步', num: 100, step: 1, createTime: '2026-03-01 08:00:00' })
  for (const [path, entry, field, button, record, amount] of [
    [`read/addReadProcess?bookId=${book}`, '', '结束页码', '保存进度', 'bookLog', 'endPage'],
    [`space/goodsDetail?id=${goods}`, '入库', '数量', '确认入库', 'goodsLog', 'num'],
    ['target/listTarget', '增加进度', '增量', '确定', 'targetLog', 'step'],
  ] as const) {
    await page.goto(`/pages/${path}`)
    if (entry) await page.getByRole('button', { name: entry, exact: true }).tap()
    await page.route(/appUpdate$/, (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
    const save = async (value: string, told: Promise<unknown>) => {
      await page.getByRole('textbox', { name: field }).fill(value)
      await page.getByRole('button', { name: button, exact: true }).last().tap()
      await told
    }
    await save('50', page.locator('.toast', { hasText: '失败' }).waitFor())
    // What the user has typed on a screen is still there after a reload.
    if (!entry) await page.reload()
    await save(
      '60',
      page.waitForEvent('requestfinished', (request) => request.url().endsWith('/appUpdate')),
    )
    const rows = journey.house.store.all(sql`SELECT ${name(amount)} AS "amount" FROM ${name(record)} WHERE "userId" = ${user}`)
    expect(rows, path).toEqual([{ amount: 60 }])
  }
})
