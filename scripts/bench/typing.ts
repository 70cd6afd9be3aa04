import type { Page } from 'playwright-core'
import type { Account, Bench, Measure } from './run'

export const SENTENCE = '春天的风从河面上吹过来，带着一点青草的味道，我们沿着堤岸慢慢地走。'
const PICTURES = 20
const LETTERS = 20_000
const ROUNDS = 5
const LINES = 6
/** Between two keys of a quick typist. */
const KEY_MS = 80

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

async function longText(bench: Bench, account: Account): Promise<string> {
  const page = await bench.phone(account)
  await page.goto('/')
  const part = `<p>${SENTENCE.repeat(6)}</p>`.repeat(Math.ceil(LETTERS / PICTURES / (SENTENCE.length * 6)))
  const paths = await uploadPictures(page)
  await page.context().close()
  return paths.map((path) => `${part}<img style="aspect-ratio: 4 / 3" src="/prod-api${path}" width="100%">`).join('')
}

/**
 * Writes lines into the middle of the text, through an input method and without, drafts and saves in between.
 * Answers the time of the slowest key, from its press until the screen shows what it did.
 */
async function slowestKey(page: Page): Promise<number> {
  const text = page.getByRole('textbox', { name: '正文' })
  await text.locator('p').nth(32).tap()
  await page.waitForTimeout(1000)
  const times = await page.evaluateHandle(() => {
    const times = [0]
    const observer = new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (/^key|input$|^composition/.test(name)) times.push(duration)
    })
    observer.observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
    return times
  })

  const keyboard = await page.context().newCDPSession(page)
  /** The key goes to the input method, which then changes the text. */
  const throughMethod = (change: () => Promise<unknown>) =>
    Promise.all([keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Process', windowsVirtualKeyCode: 229 }), change()])
  const spell = (text: string) => keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  const keys = [
    ...['n', 'ni', 'nih', 'niha', 'nihao'].map((letters) => () => throughMethod(() => spell(letters))),
    () => throughMethod(() => keyboard.send('Input.insertText', { text: '你好' })),
    ...[...'Tessalyy', 'Backspace', 'Enter'].map((key) => () => page.keyboard.press(key)),
  ]
  for (let line = 1; line <= LINES; line++) {
    for (const key of keys) {
      await key()
      await page.waitForTimeout(KEY_MS)
    }
    // The next key meets the save that a rest sets off.
    if (line % 3 === 0) await page.waitForTimeout(4000 - KEY_MS)
  }
  const slowest = Math.max(...(await times.jsonValue()))
  if ((await text.innerText()).match(/你好Tessaly\n/g)?.length !== LINES) throw new Error('not every letter reached the text')
  return slowest
}

/** Typing in a very long text, on a phone four times slower than this machine. Each round has a new phone and a new text. */
export function typing(bench: Bench, name: string, save: 'updateDiary' | 'updateMemo', editor: string) {
  const writer = bench.prepare(() => {})
  return async (): Promise<Measure> => {
    const content = await longText(bench, writer)
    const rounds: number[] = []
    for (let i = 0; i < ROUNDS; i++) {
      const page = await bench.phone(writer, 4)
      await page.goto(`${editor}?id=${JSON.parse((await bench.call(writer, save, { content })).text).data}`)
      rounds.push(await slowestKey(page))
      await page.context().close()
    }
    return {
      title: `${name}: slowest key in ${LETTERS} letters and ${PICTURES} pictures, processor slowed 4 times; by round ${rounds.join(', ')}`,
      value: Math.max(...rounds),
      unit: 'ms',
      goal: { most: 50 },
    }
  }
}
