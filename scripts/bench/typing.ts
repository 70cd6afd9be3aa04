import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { type BarePhone, barePhone } from './barePhone'
import { type Account, type Bench, type Measure, asking } from './run'

declare const window: { keyTimes: number[] }

export const SENTENCE = '春天的风从河面上吹过来，带着一点青草的味道，我们沿着堤岸慢慢地走。'
const PICTURES = 20
const LETTERS = 20_000
const ROUNDS = 5
const LINES = 6
/** The time between two key presses of a fast typist. */
const KEY_MS = 80

/** Uploads photos like those of a phone. Returns their paths. */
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
 * Writes lines into the middle of the text, both with and without an input method, while drafts and the text are being saved.
 * Returns the time of the slowest key, from the press until the result is on the screen.
 */
async function slowestKey({ send, run }: BarePhone): Promise<number> {
  await run(async () => {
    const line = () => document.querySelectorAll('[contenteditable] p')[32]
    for (let tries = 0; tries < 200 && !line()?.checkVisibility(); tries++) await new Promise((done) => setTimeout(done, 100))
    line()!.scrollIntoView({ block: 'center' })
  })
  await wait(1000)
  await send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 200, y: 450 }] })
  await send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await wait(1000)
  await run(() => {
    const times = (window.keyTimes = [] as number[])
    const observer = new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (/^key|input$|^composition/.test(name)) times.push(duration)
    })
    observer.observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
  })

  const press = (key: string, windowsVirtualKeyCode: number, text?: string) =>
    send('Input.dispatchKeyEvent', { type: text ? 'keyDown' : 'rawKeyDown', key, windowsVirtualKeyCode, text })
  /** The key goes to the input method, which then changes the text. */
  const throughMethod = (command: string, change: object) => Promise.all([press('Process', 229), send(command, change)])
  const keys = [
    ...['n', 'ni', 'nih', 'niha', 'nihao'].map(
      (text) => () => throughMethod('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length }),
    ),
    () => throughMethod('Input.insertText', { text: '你好' }),
    ...[...'Tessalyy'].map((letter) => () => press(letter, letter.toUpperCase().charCodeAt(0), letter)),
    () => press('Backspace', 8),
    () => press('Enter', 13, '\r'),
  ]
  for (let line = 1; line <= LINES; line++) {
    for (const key of keys) {
      await key()
      await wait(KEY_MS)
    }
    // After this pause the text is saved, just when the next key is pressed.
    if (line === LINES / 2) await wait(4000 - KEY_MS)
  }
  const { text, times } = await run(() => ({
    text: document.querySelector<HTMLElement>('[contenteditable]')!.innerText,
    times: window.keyTimes,
  }))
  if (text.match(/你好Tessaly\n/g)?.length !== LINES) throw new Error('not every letter reached the text')
  if (!times.length) throw new Error('no key was timed')
  return Math.max(...times)
}

/**
 * Typing in a very long text, on a phone that is four times slower than this machine. Each round has a new phone and a new text.
 */
export function typing(bench: Bench, name: string, save: 'updateDiary' | 'updateMemo', editor: string) {
  const writer = bench.prepare(() => {})
  return async (): Promise<Measure> => {
    const content = await longText(bench, writer)
    const rounds: number[] = []
    for (let i = 0; i < ROUNDS; i++) {
      const id = JSON.parse((await bench.send(writer, asking(save, { content }))).text).data
      const phone = await barePhone(writer, 4)
      try {
        await phone.send('Page.navigate', { url: `${bench.url}${editor}?id=${id}` })
        rounds.push(await slowestKey(phone))
      } finally {
        await phone.close()
      }
    }
    return {
      title: `${name}: slowest key in ${LETTERS} letters and ${PICTURES} pictures, processor slowed 4 times; by round ${rounds.join(', ')}`,
      value: Math.max(...rounds),
      unit: 'ms',
      goal: { most: 50 },
    }
  }
}
