import type { Page } from 'playwright-core'
import type { Call } from '../../server/call'
import type { House } from '../../server/call'
import type { Account, Bench, Measure } from './run'

const SENTENCE = '春天的风从河面上吹过来，带着一点青草的味道，我们沿着堤岸慢慢地走。'
const PICTURES = 20
const LETTERS = 20_000

function fill(house: House, { id }: Account, count: number) {
  const call = (input: object, ago: number) =>
    ({ house, store: house.store, user: id, input, now: new Date(Date.now() - ago * 60_000) }) as unknown as Call
  const save = house.kind('memo').ends.appUpdate!
  for (let i = count; i > 0; i--)
    save(call({ title: `第${i}篇`, content: `<p>${SENTENCE.repeat(1 + (i % 12))}</p>${i % 97 ? '' : '<p>记得买灯泡</p>'}` }, i))
}

/** Photos of their own, as a phone takes them. */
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

/** The slowest of many keys, from the press until the letter stands on the screen. */
async function slowestKey(bench: Bench, account: Account): Promise<number> {
  const start = await bench.phone(account)
  await start.goto('/')
  const pictures = await uploadPictures(start)
  const paragraph = `<p>${SENTENCE.repeat(6)}</p>`
  const part = paragraph.repeat(Math.ceil(LETTERS / PICTURES / (SENTENCE.length * 6)))
  const content = pictures.map((path) => `${part}<img src="/prod-api${path}" width="100%">`).join('')
  const { text } = await bench.call(account, 'updateMemo', { title: '长文', content })
  const page = await bench.phone(account, 4)
  await page.goto(`/pages/memo/addMemo?id=${JSON.parse(text).data}`)
  const editor = page.getByRole('textbox', { name: '正文' })
  await editor.locator('p').nth(30).click()
  await page.waitForTimeout(2000)
  await page.evaluate(() => {
    const times: number[] = ((window as unknown as { times: number[] }).times = [])
    new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (name === 'keydown') times.push(duration)
    }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
  })
  for (let i = 0; i < 300; i++) {
    await page.keyboard.press(i % 40 === 39 ? 'Enter' : 'a')
    // Now and then a pause: drafts are written and the text is saved.
    await page.waitForTimeout(i % 50 === 49 ? 4500 : 60)
  }
  const times = await page.evaluate(() => (window as unknown as { times: number[] }).times)
  console.log(times.sort((a, b) => b - a).slice(0, 10), times.length)
  return Math.max(...times)
}

export function memos(bench: Bench) {
  const writer = bench.prepare(() => {})
  return async (): Promise<Measure[]> => [
    {
      title: `Slowest key in a memo of ${LETTERS} letters and ${PICTURES} pictures, processor slowed 4 times`,
      value: await slowestKey(bench, writer),
      unit: 'ms',
      goal: { most: 50 },
    },
  ]
}
void fill
