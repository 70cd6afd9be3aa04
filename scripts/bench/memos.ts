import type { Page } from 'playwright-core'
import memo from '../../server/kinds/memo'
import { longList, timeOf } from './longLists'
import type { Account, Bench, Measure } from './run'

const SENTENCE = '春天的风从河面上吹过来，带着一点青草的味道，我们沿着堤岸慢慢地走。'
const PICTURES = 20
const LETTERS = 20_000
const ROUNDS = 5

/** Photos of their own, as a phone takes them; answers where they are kept. */
const uploadPictures = (page: Page) =>
  page.evaluate(async (count) => {
    const { accessToken } = JSON.parse(localStorage.getItem('tessaly:user')!)
    const canvas = Object.assign(document.createElement('canvas'), { width: 1600, height: 1200 })
    const drawing = canvas.getContext('2d')!
    const paths: string[] = []
    for (let i = 0; i < count; i++) {
      for (let spot = 0; spot < 400; spot++) {
        drawing.fillStyle = `hsl(${(spot * 37 + i * 50) % 360} 60% 60%)`
        drawing.fillRect((spot * 331) % 1600, (spot * 197) % 1200, 240, 160)
      }
      const form = new FormData()
      form.append('file', await new Promise<Blob>((done) => canvas.toBlob((blob) => done(blob!), 'image/jpeg', 0.8)))
      const reply = await fetch('/prod-api/common/upload', { method: 'POST', headers: { token: accessToken }, body: form })
      paths.push((await reply.json()).fileName)
    }
    return paths
  }, PICTURES)

async function longMemo(bench: Bench, account: Account): Promise<number> {
  const page = await bench.phone(account)
  await page.goto('/')
  const paragraph = `<p>${SENTENCE.repeat(6)}</p>`
  const part = paragraph.repeat(Math.ceil(LETTERS / PICTURES / (SENTENCE.length * 6)))
  const content = (await uploadPictures(page)).map((path) => `${part}<img src="/prod-api${path}" width="100%">`).join('')
  await page.context().close()
  return JSON.parse((await bench.call(account, 'updateMemo', { title: '长文', content })).text).data
}

/** The slowest of a hundred keys, from the press until the letter stands on the screen, drafts and saves in between. */
async function slowestKey(bench: Bench, account: Account, id: number): Promise<number> {
  const page = await bench.phone(account, 4)
  await page.goto(`/pages/memo/addMemo?id=${id}`)
  const text = page.getByRole('textbox', { name: '正文' })
  const letters = async () => (await text.innerText()).split('a').length
  await text.locator('p').nth(30).tap()
  const before = await letters()
  await page.waitForTimeout(2000)
  const times = await page.evaluateHandle(() => {
    const times = [0]
    const observer = new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (name === 'keydown') times.push(duration)
    })
    observer.observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
    return times
  })
  for (let i = 0; i < 100; i++) {
    await page.keyboard.press(i % 25 === 24 ? 'Enter' : 'a')
    await page.waitForTimeout(i % 50 === 49 ? 4500 : 60)
  }
  if ((await letters()) !== before + 96) throw new Error('not every letter reached the text')
  const slowest = Math.max(...(await times.jsonValue()))
  await page.context().close()
  return slowest
}

/** Writing in a long memo; opening and searching a long list of them. */
export function memos(bench: Bench) {
  const writer = bench.prepare(() => {})
  const list = longList(
    bench,
    '备忘录',
    (call, age) =>
      memo.ends.appUpdate!({
        ...call,
        input: { title: `第${age}篇`, content: `<p>${[5, 15, 25].includes(age) ? '想念' : ''}${SENTENCE.repeat(1 + (age % 12))}</p>` },
      }),
    async (page, count) => {
      const opens = await timeOf(async () => {
        await page.getByRole('button', { name: '备忘录' }).click()
        await page.getByText('第0篇').waitFor()
      })
      await page.getByText(`全部备忘 · ${count}条`).waitFor()
      await page.waitForTimeout(500)
      const search = page.getByPlaceholder('搜索备忘录内容...')
      await search.fill('想')
      const searched = await timeOf(async () => {
        await search.pressSequentially('念')
        await page.getByText('搜索结果 · 3条').waitFor()
      })
      return { opens, searched }
    },
  )
  return async (): Promise<Measure[]> => {
    const id = await longMemo(bench, writer)
    const keys: number[] = []
    for (let i = 0; i < ROUNDS; i++) keys.push(await slowestKey(bench, writer, id))
    return [
      {
        title: `Slowest key in a memo of ${LETTERS} letters and ${PICTURES} pictures, processor slowed 4 times`,
        // Other work on this machine only ever makes a key slower.
        value: Math.min(...keys),
        unit: 'ms',
        goal: { most: 50 },
      },
      ...(await list()),
    ]
  }
}
