/*
 * Types into forms, closes the page as a phone would, and checks in a new page of the same context
 * whether the draft is offered in the right place and no longer than it should be. A new page
 * shares the stored drafts but nothing that was in memory. Drafts are written with a short delay,
 * so the tests pause after typing before they close a page. The later tests disturb the browser's
 * database itself, by slowing it down, locking it or keeping it silent.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { whenKept } from './killablePhone'
import { button } from './reading'

const journey = useJourney()

interface NewRecord {
  path: string
  /** What the record belongs to, and another such thing. */
  parents: [string, string]
  /** The address of the first parent when it is opened again. Its state may have changed. */
  again?: string
  /** The buttons that open its sheet. For each parent there may be another one. */
  openers?: [string, string]
  field: string
}

test('a record that was being typed when the phone dropped the app is only offered where it belongs', async () => {
  const { page: first, token } = await journey.signedIn()
  const context = first.context()
  const ask = journey.asking(token)
  // Creates two things of the same kind and returns a query for each, for example id=4 and id=5.
  const two = async (make: (name: string) => Promise<unknown>, parameter = 'id'): Promise<[string, string]> => [
    `${parameter}=${String(await make('甲'))}`,
    `${parameter}=${String(await make('乙'))}`,
  ]
  const card = { type: 0, category: 1, amount: 100, totalTimes: 0, residueTimes: 0, residueAmount: 50 } as const
  const plan = await ask('updateSavePlan', {
    name: '旅行',
    planType: 2,
    planWay: 2,
    targetAmount: 5000,
    startDate: '2099-10-29',
    endDate: '2100-10-28',
  })
  const camera = await ask('updateAssets', { name: '相机', price: 3000 })
  const goods = await two((name) => ask('updateGoods', { name, num: 5 }))
  const shows = await two((name) => ask('updateVideo', { name, type: 1, status: 2 }))
  const records: NewRecord[] = [
    {
      path: 'portionMoney/addPortionMoney',
      parents: await two((name) => ask('updateGiftBook', { name, time: '2026-01-01' }), 'bookId'),
      field: '姓名',
    },
    {
      path: 'bill/addBillClass',
      parents: await two((name) => ask('updateBillType', { name, type: 1, parentId: 0 }), 'parentId'),
      field: '分类名称',
    },
    { path: 'card/addCardLog', parents: await two((name) => ask('updateMemberCard', { ...card, name }), 'cardId'), field: '消费金额' },
    {
      path: 'asset/addBankAssetsDetail',
      parents: await two((name) => ask('updateBankAssets', { name, type: 1, price: 100 }), 'bankAssetsId'),
      field: '名称',
    },
    // Goods and money accounts have numbers of their own.
    { path: 'asset/addAsset', parents: [`id=${camera}&type=0`, `id=${camera}&type=1`], field: '备注' },
    { path: 'space/goodsDetail', parents: goods, openers: ['入库', '入库'], field: '数量' },
    { path: 'space/goodsDetail', parents: [goods[1], goods[1]], openers: ['出库', '入库'], field: '数量' },
    {
      path: 'media/mediaDetail',
      parents: [`${shows[0]}&status=2`, shows[1]],
      again: `${shows[0]}&status=0`,
      openers: ['记录', '记录'],
      field: '备注',
    },
    { path: 'saveMoney/saveMoneyBookDetail', parents: [`id=${plan}`, `id=${plan}`], openers: ['10/29', '11/29'], field: '存入金额' },
  ]

  const faults: string[] = []
  // The three pages below share this iterator, so that a record taken by one of them is not tested
  // by another.
  const left = records.values()
  async function tryNext(page: Page) {
    for (const { path, parents, again = parents[0], openers, field } of left) {
      const input = () => page.getByRole('textbox', { name: field }).last()
      const restore = () => button(page, '恢复')
      /** Opens the form on a phone that has dropped the app before. Returns what it shows, or "?" if it asks about a draft. */
      const open = async (which: 0 | 1, query = parents[which]) => {
        const next = await context.newPage()
        await page.close()
        page = next
        await page.goto(`/pages/${path}?${query}`)
        if (openers) await screen(page, path).getByRole('button', { name: openers[which] }).first().tap()
        // Either the field or the question appears, and both may be there, hence first().
        await input().or(restore()).first().waitFor()
        // A draft would have been found by then.
        await page.waitForTimeout(500)
        return (await restore().count()) ? '?' : input().inputValue()
      }
      // Some forms may fill in the field themselves. The other parent is therefore compared with
      // this value, and not with an empty text.
      const blank = await open(0)
      await input().fill('12')
      await page.waitForTimeout(500)
      // A wrong result is noted instead of thrown, so that one run names all records with a
      // problem.
      if ((await open(1)) !== blank) faults.push(`${path} offers it for ${openers?.[1] ?? parents[1]}`)
      if ((await open(0, again)) !== '?') faults.push(`${path} doesn't ask`)
      else {
        await restore().tap()
        await expect.poll(() => input().inputValue(), { message: path }).toBe('12')
      }
    }
  }
  await Promise.all([first, await context.newPage(), await context.newPage()].map(tryNext))
  expect(faults, 'Name what the record belongs to in its kind (`belongsTo`), in the address, or with the option `belongsTo`.').toEqual([])
})

test('a restored draft is not offered again once it was saved or thrown away, even if the phone is slow to write', async () => {
  const { page: first } = await journey.signedIn()
  const context = first.context()
  await context.addInitScript(() => {
    // Delays handlers that are assigned to oncomplete by 1.5 seconds. Code that waits for them
    // learns late that its write is done, and the page may be closed by then.
    Object.defineProperty(IDBTransaction.prototype, 'oncomplete', {
      set(done: () => void) {
        this.addEventListener('complete', () => setTimeout(done, 1500))
      },
    })
  })
  const other = await context.newPage()
  await other.goto('/')
  /** Other tabs may be writing, too. Then this one has to wait, and may have been closed by then. */
  const keepBusy = () =>
    other.evaluate(
      () =>
        new Promise<void>((done) => {
          const opened = indexedDB.open('tessaly')
          opened.onsuccess = () => {
            // Transactions that write to the same store run one after another, so the form's page
            // can't write while this one is open.
            const drafts = opened.result.transaction('drafts', 'readwrite').objectStore('drafts')
            const until = Date.now() + 2000
            const goOn = () => {
              // A transaction ends by itself when no request is pending. Each answer therefore
              // starts the next request until two seconds are over.
              if (Date.now() < until) drafts.count().onsuccess = goOn
              else opened.result.close()
            }
            drafts.count().onsuccess = () => {
              goOn()
              // Resolves once the first request was answered, when the lock is surely held, and
              // not when it ends.
              done()
            }
          }
        }),
    )
  let page = first
  const form = () => screen(page, 'poop/addPoop')
  const note = () => form().getByLabel('备注')
  // Replaces the page and returns 1 if the draft is offered and 0 if not. It waits for the field
  // or the question first, because count() doesn't wait.
  async function open() {
    const next = await context.newPage()
    await page.close()
    page = next
    await page.goto('/pages/poop/addPoop')
    await note().or(button(page, '恢复')).first().waitFor()
    return button(page, '恢复').count()
  }
  for (const end of ['保存', '返回']) {
    // In the second round, this also shows that saving has removed the draft of the first. The
    // check after the loop does the same for leaving.
    expect(await open(), end).toBe(0)
    await note().fill('半句')
    await page.waitForTimeout(500)
    expect(await open(), end).toBe(1)
    await button(page, '恢复').tap()
    await expect.poll(() => note().inputValue()).toBe('半句')
    await note().fill('整句')
    await page.waitForTimeout(500)
    // The lock is taken right before the form is left, so removing the draft has to wait while the
    // page is already on its way out.
    await keepBusy()
    await button(page, end).tap()
    await (end === '保存' ? page.getByText('保存成功').waitFor() : button(page, '离开').tap())
    await form().waitFor({ state: 'detached' })
  }
  expect(await open()).toBe(0)
})

test('the back key at the question leaves the form, and the draft is offered when it is opened again', async () => {
  const { page: first, token } = await journey.signedIn()
  const goods = await journey.asking(token)('updateGoods', { name: '牛奶', num: 5 })
  for (const { path, tab, opener } of [
    { path: 'nav/matter', tab: '四象限', opener: /^添加到Ⅱ/ },
    { path: `space/goodsDetail?id=${goods}`, opener: '入库' },
  ]) {
    let page = first
    const input = () => page.getByRole('dialog').getByRole('textbox').first()
    const open = () => page.getByRole('button', { name: opener, exact: true }).first().tap()
    const start = async () => {
      page = await first.context().newPage()
      await page.goto(`/pages/${path}`)
      if (tab) await page.getByRole('tab', { name: tab }).tap()
      await open()
    }
    await start()
    await input().fill('7')
    await page.waitForTimeout(500)
    await page.close()
    await start()
    await button(page, '恢复').waitFor()
    await page.goBack()
    // One step back has to close both the question and the form behind it. The draft must not
    // count as refused.
    await expect.poll(() => page.getByRole('dialog').count(), { message: path }).toBe(0)
    await open()
    await button(page, '恢复').tap()
    await expect.poll(() => input().inputValue(), { message: path }).toBe('7')
    await page.close()
  }
})

test("if the browser's database doesn't answer, forms open, texts are saved, and an earlier draft is offered the next time", async () => {
  const { page: first, token } = await journey.signedIn()
  const link = (page: Page) => page.getByLabel('网址链接')
  await first.goto('/pages/website/addWebsite')
  await link(first).fill('a.cn')
  // The draft has to be stored before this page closes, since it's the one expected at the end.
  await whenKept(first, 'a.cn')
  const page = await first.context().newPage()
  await first.close()

  // The request that is returned never reports success or failure, so code that waits for either
  // would hang. This only applies to this page, and the next one has a working database.
  await page.addInitScript(() => (IDBFactory.prototype.open = () => ({}) as IDBOpenDBRequest))
  await page.goto('/pages/website/addWebsite')
  await link(page).waitFor()
  await page.goto('/pages/memo/addMemo')
  await page.getByRole('textbox', { name: '正文' }).fill('交水电费')
  await button(page, '返回').tap()
  // The memo is saved on the server by going back, which must not depend on a draft having been
  // stored.
  await expect.poll(() => journey.asking(token)('listMemo')).toMatchObject([{ plain: '交水电费' }])

  const next = await page.context().newPage()
  await page.close()
  await next.goto('/pages/website/addWebsite')
  await button(next, '恢复').tap()
  await expect.poll(() => link(next).inputValue()).toBe('a.cn')
})
