import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone, whenKept } from './killablePhone'
import { leaveApp } from './touch'

/* Whatever happens between the user's fingers and the server, the text must be there afterwards, exactly once. */

const journey = useJourney()
type Phone = Awaited<ReturnType<typeof journey.signedIn>>
type Ways = Record<string, (phone: Phone) => Promise<void>>

const TEXT = '今天的第一句'
const books = [
  { kind: 'memo', name: 'Memo', list: 'memo/listMemo', editor: 'memo/addMemo', add: '写备忘录' },
  { kind: 'diary', name: 'Diary', list: 'diary/listDiary', editor: 'diary/addDiaryFinal', add: '写日记' },
] as const

describe.each(books)('a $kind', (book) => {
  const EDITOR = `/pages/${book.editor}`
  const SAVES = `**/${book.kind}/appUpdate`
  const list = (page: Page) => screen(page, book.list)
  const editor = (page: Page) => screen(page, book.editor)
  const body = (page: Page) => editor(page).getByRole('textbox', { name: '正文' })
  const tool = (page: Page, name: string) => editor(page).getByRole('button', { name, exact: true })
  const question = (page: Page) => page.getByText('发现未保存草稿')
  const textsOf = async (token: string): Promise<string[]> =>
    (await journey.call(`list${book.name}`, {}, { token })).data.map(({ content }: { content: string }) => content.replace(/<[^>]*>/g, ''))
  const stored = async (token: string, content: string): Promise<number> =>
    (await journey.call(`update${book.name}`, { content }, { token })).data

  async function write(page: Page, text: string) {
    await body(page).tap()
    await page.keyboard.type(text)
  }
  async function writeNew({ page }: Phone) {
    await page.goto(EDITOR)
    await write(page, TEXT)
  }
  const add = (page: Page) => list(page).getByRole('button', { name: book.add }).last().tap()
  async function addFromList(page: Page) {
    await page.goto(`/pages/${book.list}`)
    await add(page)
    await body(page).waitFor()
  }
  /** The next visit offers what was left behind. It becomes a single record, without a draft. */
  async function restore({ page }: Phone, address = EDITOR) {
    await page.goto(address)
    await question(page).waitFor()
    await page.getByRole('button', { name: '恢复' }).tap()
    await expect.poll(() => body(page).innerText()).toBe(TEXT)
    await tool(page, '返回').tap()
  }
  const refuseSaves = (page: Page) => page.route(SAVES, (route) => route.fulfill({ body: '{"code":500,"msg":"图片空间已用完"}' }))
  /**
   * Returns a function that ends this. It waits for the saves that were caught, because a route that is removed too early is
   * handled twice.
   */
  async function loseReplies(page: Page) {
    const caught: Promise<void>[] = []
    let isOver = false
    await page.route(SAVES, (route) => (isOver ? route.continue() : caught.push(route.fetch().then(() => route.abort()))))
    return async () => {
      isOver = true
      await Promise.all(caught)
    }
  }
  async function finishOffline(page: Page, text: string) {
    await write(page, text)
    await tool(page, '完成').tap()
    if (book.kind === 'memo') {
      await page.locator('.toast', { hasText: '网络请求失败' }).waitFor()
      await tool(page, '返回').tap()
    }
    await page.getByText('草稿已保留').waitFor()
    await editor(page).waitFor({ state: 'detached' })
  }

  const ofBoth: Ways = {
    async 'the page dies'(phone) {
      await writeNew(phone)
      // A draft is never more than a second behind what the user has typed.
      await phone.page.waitForTimeout(1500)
      const next = await phone.page.context().newPage()
      void phone.page.goto('chrome://crash').catch(() => {})
      await restore({ ...phone, page: next })
    },
    async 'the page is left with the last letter'(phone) {
      await writeNew(phone)
      await phone.page.reload()
      await question(phone.page).waitFor()
      await restore(phone)
    },
    async 'the question about the draft meets a stray tap and the back key'(phone) {
      const { page } = phone
      await refuseSaves(page)
      await addFromList(page)
      await write(page, TEXT)
      await tool(page, '返回').tap()
      await page.getByText('草稿已保留').waitFor()
      await page.unroute(SAVES)
      await add(page)
      await question(page).waitFor()
      await page.touchscreen.tap(195, 760)
      await page.goBack()
      await editor(page).waitFor({ state: 'detached' })
      await restore(phone)
    },
    async 'the connection is gone, and comes back after the editor has closed'({ page }) {
      // The file that sends waiting texts was also requested without a connection.
      await page.route('**/background-*', (route) => route.abort(), { times: 1 })
      const missed = page.waitForEvent('requestfailed', (request) => request.url().includes('background-'))
      await Promise.all([missed, addFromList(page)])
      await page.context().setOffline(true)
      await finishOffline(page, TEXT)
      await page.context().setOffline(false)
      await list(page).getByText(TEXT).waitFor()
    },
    async 'the sign-in has expired'(phone) {
      await writeNew(phone)
      const { page } = phone
      const user = await page.evaluate(() => localStorage.getItem('tessaly:user')!)
      await page.route(SAVES, (route) => route.fulfill({ body: '{"code":300,"msg":"登录失效"}' }))
      await tool(page, '完成').tap()
      await page.getByRole('button', { name: '登 录' }).waitFor()
      await page.unroute(SAVES)
      await page.evaluate((user) => localStorage.setItem('tessaly:user', user), user)
      await page.goto(`/pages/${book.list}`)
      await list(page).getByText(TEXT).waitFor()
    },
    async 'the change of a stored text is finished without a connection, and the app is started again'({ page, token }) {
      await page.goto(`${EDITOR}?id=${await stored(token, `<p>${TEXT.slice(0, 3)}</p>`)}`)
      await body(page).waitFor()
      await page.route(SAVES, (route) => route.abort())
      await finishOffline(page, TEXT.slice(3))
      await page.close()
      await (await page.context().newPage()).goto('/')
    },
    async 'the change of a stored text is refused as the editor closes'(phone) {
      const { page, token } = phone
      const address = `${EDITOR}?id=${await stored(token, `<p>${TEXT.slice(0, 3)}</p>`)}`
      await refuseSaves(page)
      await page.goto(address)
      await write(page, TEXT.slice(3))
      await tool(page, '返回').tap()
      await page.getByText('草稿已保留').waitFor()
      await page.unroute(SAVES)
      await restore(phone, address)
    },
    async 'the reply to the last save is lost'({ page, token }) {
      await addFromList(page)
      const stopLosing = await loseReplies(page)
      await write(page, TEXT)
      await tool(page, '返回').tap()
      await expect.poll(() => textsOf(token)).toEqual([TEXT])
      await page.getByText('草稿已保留').waitFor()
      await Promise.all([page.waitForResponse(SAVES), stopLosing()])
    },
    async 'the editor closes and opens again while its first save is under way'({ page }) {
      await addFromList(page)
      await page.route(SAVES, async (route) => {
        await new Promise((done) => setTimeout(done, 1000))
        await route.continue()
      })
      await write(page, TEXT)
      await tool(page, '返回').tap()
      await add(page)
      await expect.poll(() => body(page).innerText()).toBe('\n')
      expect(await question(page).count()).toBe(0)
    },
    async 'the lock comes up'({ page, token }) {
      await page.getByRole('navigation').getByRole('button', { name: '我的' }).tap()
      await page.getByRole('switch', { name: '密码保护' }).tap()
      await page.getByRole('textbox', { name: '应用密码' }).fill('246801')
      await page.getByRole('button', { name: '确定开启' }).tap()
      await page.getByText('设置成功').waitFor()
      const unlock = () => page.locator('[data-path="/pages/common/lock"]').getByLabel('密码').pressSequentially('246801')
      await page.goto(EDITOR)
      await unlock()
      await write(page, TEXT)
      await leaveApp(page)
      await page.getByText('应用已锁定').waitFor()
      // A memo is already saved while the app is still locked.
      if (book.kind === 'memo') await expect.poll(() => textsOf(token)).toEqual([TEXT])
      await unlock()
      await expect.poll(() => body(page).innerText()).toBe(TEXT)
      await tool(page, '返回').tap()
    },
    async 'the record is deleted on another phone'({ page, token }) {
      const id = await stored(token, '<p>旧</p>')
      await page.goto(`${EDITOR}?id=${id}`)
      await expect.poll(() => body(page).innerText()).toBe('旧')
      await journey.call(`delete${book.name}`, {}, { token, id })
      await body(page).tap()
      await page.keyboard.press('Backspace')
      await page.keyboard.type(TEXT)
      await tool(page, '返回').tap()
    },
  }
  /** A memo is saved while its editor is open. */
  const ofMemos: Ways = {
    async 'the page is loaded anew after the first save'(phone) {
      await writeNew(phone)
      await editor(phone.page).getByText('自动保存成功').waitFor()
      await phone.page.reload()
      await expect.poll(() => body(phone.page).innerText()).toBe(TEXT)
    },
    async 'the app is left at once, and its page is dropped after the first save'(phone) {
      await writeNew(phone)
      await leaveApp(phone.page, async () => {
        // From then on, its address contains the memo's id.
        await phone.page.waitForURL(/id=[1-9]/)
        await phone.page.reload()
      })
      await expect.poll(() => body(phone.page).innerText()).toBe(TEXT)
    },
    async 'the save is refused'(phone) {
      await writeNew(phone)
      await refuseSaves(phone.page)
      await tool(phone.page, '完成').tap()
      await phone.page.getByText('图片空间已用完').waitFor()
      await phone.page.unroute(SAVES)
      await tool(phone.page, '返回').tap()
    },
    async 'the reply to the first save is lost, and more is written'({ page, token }) {
      await page.goto(EDITOR)
      const stopLosing = await loseReplies(page)
      await write(page, TEXT.slice(0, 3))
      await expect.poll(async () => (await textsOf(token)).length).toBe(1)
      await stopLosing()
      await page.keyboard.type(TEXT.slice(3))
      await tool(page, '完成').tap()
    },
  }

  test.each(Object.entries({ ...ofBoth, ...(book.kind === 'memo' && ofMemos) }))('%s', async (_way, comeBetween) => {
    const phone = await journey.signedIn()
    await comeBetween(phone)
    await expect.poll(() => textsOf(phone.token)).toEqual([TEXT])
    await phone.page.context().close()
  })

  test('two texts that were finished without a connection have separate drafts, and the next start sends both', async () => {
    const { page, token } = await journey.signedIn()
    await addFromList(page)
    await page.context().setOffline(true)
    await finishOffline(page, '甲')
    await add(page)
    await finishOffline(page, '乙')
    await page.close()
    await page.context().setOffline(false)
    await (await page.context().newPage()).goto('/')
    await expect.poll(async () => (await textsOf(token)).sort()).toEqual(['乙', '甲'])
    await page.context().close()
  })

  test('the whole app is killed', async () => {
    const { token, id } = journey.account()
    const phone = killablePhone(journey, { token, id })
    const page = await phone.start()
    await page.goto(EDITOR)
    await write(page, TEXT)
    await whenKept(page, TEXT)
    await phone.kill()

    const next = await phone.start()
    await next.goto(EDITOR)
    await next.getByRole('button', { name: '恢复' }).tap()
    await tool(next, '返回').tap()
    await expect.poll(() => textsOf(token)).toEqual([TEXT])
  })

  test('the whole app is killed, and the record is deleted on another phone: the text is offered as a new one', async () => {
    const account = journey.account()
    const phone = killablePhone(journey, account)
    const id = await stored(account.token, '<p>旧</p>')
    const page = await phone.start()
    await page.goto(`${EDITOR}?id=${id}`)
    await expect.poll(() => body(page).innerText()).toBe('旧')
    await body(page).tap()
    await page.keyboard.press('Backspace')
    await page.keyboard.type(TEXT)
    await whenKept(page, TEXT)
    await phone.kill()
    await journey.call(`delete${book.name}`, {}, { token: account.token, id })

    const next = await phone.start()
    await next.goto(EDITOR)
    await next.getByRole('button', { name: '恢复' }).tap()
    await tool(next, '返回').tap()
    await expect.poll(() => textsOf(account.token)).toEqual([TEXT])
  })

  test.each(['changed', 'deleted'] as const)(
    "a text whose reply was lost isn't saved again after another phone has %s it",
    async (what) => {
      const { page, token } = await journey.signedIn()
      await addFromList(page)
      const stopLosing = await loseReplies(page)
      await write(page, TEXT)
      await tool(page, '返回').tap()
      await page.getByText('草稿已保留').waitFor()
      await stopLosing()
      await page.close()
      const [{ id }] = (await journey.call(`list${book.name}`, {}, { token })).data
      if (what === 'deleted') await journey.call(`delete${book.name}`, {}, { token, id })
      else await journey.call(`update${book.name}`, { id, content: '<p>新</p>' }, { token })

      const next = await page.context().newPage()
      await Promise.all([next.waitForResponse(SAVES), next.goto('/')])
      expect(await textsOf(token)).toEqual(what === 'deleted' ? [] : ['新'])
      await page.context().close()
    },
  )

  test("a change that was finished without a connection doesn't undo anything else", async () => {
    const { page, token } = await journey.signedIn()
    const id = await stored(token, `<p>${TEXT.slice(0, 3)}</p>`)
    await page.goto(`${EDITOR}?id=${id}`)
    await body(page).waitFor()
    await page.route(SAVES, (route) => route.abort())
    await finishOffline(page, TEXT.slice(3))
    await page.close()
    const elsewhere = book.kind === 'memo' ? { title: '新的标题' } : { address: '家里' }
    await journey.call(`update${book.name}`, { id, ...elsewhere }, { token })
    await (await page.context().newPage()).goto('/')
    await expect.poll(() => textsOf(token)).toEqual([TEXT])
    expect((await journey.call(`list${book.name}`, {}, { token })).data).toMatchObject([elsewhere])
    await page.context().close()
  })

  test('text that was typed and removed again is neither saved nor offered', async () => {
    const { page, token } = await journey.signedIn()
    await addFromList(page)
    await write(page, '算')
    await page.waitForTimeout(400)
    await page.keyboard.press('Backspace')
    await tool(page, '返回').tap()
    await editor(page).waitFor({ state: 'detached' })
    await add(page)
    // The keyboard only opens for a new text without a draft.
    await tool(page, '完成').waitFor()
    expect([await question(page).count(), await textsOf(token)]).toEqual([0, []])
  })

  test("a text that couldn't be loaded isn't replaced, and a screen that is left while it loads doesn't come back", async () => {
    const { page, token } = await journey.signedIn()
    const address = `${EDITOR}?id=${await stored(token, `<p>${TEXT}</p>`)}`
    const READS = `**/${book.kind}/detail/*`
    await page.route(READS, (route) => route.abort(), { times: 1 })
    await page.goto(address)
    await page.getByText('加载失败').waitFor()
    expect(await body(page).count()).toBe(0)

    await page.route(READS, async (route) => {
      await tool(page, '返回').tap()
      await editor(page).waitFor({ state: 'detached' })
      await route.continue()
    })
    const read = page.waitForResponse(READS)
    await page.getByRole('button', { name: '重新加载' }).tap()
    await read
    await page.waitForTimeout(200)
    expect(await textsOf(token)).toEqual([TEXT])
  })
})
