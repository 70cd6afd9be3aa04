import type { Page } from 'playwright-core'
import { type Rollup, build } from 'vite'
import { beforeAll, expect, test } from 'vitest'
import { useJourney } from '../journey'
import { button } from '../reading'
import { fingers, middleOf } from '../touch'
import type { Stage } from './stage'

/* Tests parts beyond what the screens need of them. */

declare const stage: Stage
const journey = useJourney()

let code = ''
beforeAll(async () => {
  const built = await build({
    logLevel: 'error',
    // Anything that is loaded later, including all screens, isn't needed here.
    plugins: [{ name: 'nothing-later', enforce: 'pre', resolveDynamicImport: () => false }],
    build: { write: false, minify: false, rollupOptions: { input: 'tests/parts/stage.ts' } },
  })
  const { output } = built as Rollup.RollupOutput
  code = output.find((file): file is Rollup.OutputChunk => file.type === 'chunk' && file.name === 'stage')!.code
}, 120_000)

async function show(...part: Parameters<Stage['show']>) {
  // The test page doesn't come from the server, and its script isn't part of the app.
  const page = await journey.phone({ bypassCSP: true })
  await page.clock.install({ time: '2026-03-14T09:00:00+08:00' })
  await page.route('**/stage', (route) => route.fulfill({ contentType: 'text/html', body: '<meta charset="utf-8">' }))
  await page.route('**/stage.js', (route) => route.fulfill({ contentType: 'text/javascript', body: code }))
  await page.goto('/stage')
  await page.addScriptTag({ url: '/stage.js', type: 'module' })
  if (part[0] === 'CountUpClock') await page.clock.pauseAt('2026-03-14T10:00:00+08:00')
  await page.evaluate((part) => stage.show(...part), part)
  return page
}

/** "<" is the backspace key. Returns the text of the keypad. */
async function type(page: Page, keys: Iterable<string>) {
  for (const key of keys) await button(page, key === '<' ? '删除' : key).tap()
  return page.evaluate(() => stage.props.modelValue)
}
const keysOf = async (page: Page) => (await page.getByRole('button').allInnerTexts()).join('').replace(/\s/g, '')

test("an identity card's number keeps its zeros, may end in X, and has 18 characters", async () => {
  const page = await show('Keypad', { mode: 'card', modelValue: '' })
  await page.getByRole('status', { name: '身份证键盘' }).waitFor()
  expect(await keysOf(page)).toBe('789456123X0')
  expect(await type(page, '001<')).toBe('00')
  await page.evaluate(() => (stage.props.modelValue = '11010519491231002'))
  expect(await type(page, 'X7')).toBe('11010519491231002X')
})

test('a licence plate begins with a province, and then the letters are shown', async () => {
  const page = await show('Keypad', { mode: 'car', modelValue: '' })
  expect(await type(page, '京<粤Z012')).toBe('粤Z012')
  expect(await type(page, ['省份', '港', 'ABC', '1', '2', '3'])).toBe('粤Z012港12')
})

test('shuffled keys type what they show and keep their places, and a keypad may have no decimal point', async () => {
  const page = await show('Keypad', { random: true, dotEnabled: false, plain: true, modelValue: '' })
  const keys = await keysOf(page)
  expect(keys).not.toBe('7894561230')
  expect([...keys].sort().join('')).toBe('0123456789')
  expect(await type(page, '1234567890')).toBe('1234567890')
  expect(await keysOf(page)).toBe(keys)
})

test('two thumbs may type faster than they are lifted, a screen reader can press a key, and a finger that scrolls types nothing', async () => {
  const page = await show('Keypad', { modelValue: '' })
  const [one, two] = [await middleOf(button(page, '1')), await middleOf(button(page, '2'))]
  const hands = await fingers(page)
  await hands.down(one)
  await hands.down(one, two)
  await hands.up()
  expect(await type(page, '8')).toBe('128')
  await button(page, '5').dispatchEvent('click')
  await hands.down(two)
  expect(await type(page, '')).toBe('12852')
  await hands.move({ ...two, y: two.y - 100 })
  await hands.up()
  expect(await type(page, '')).toBe('1285')
})

const call = (page: Page, name: 'start' | 'pause' | 'reset') => page.evaluate((name) => stage.part.value![name](), name)
const reads = (page: Page, text: string) => expect.poll(() => page.getByRole('timer').textContent()).toBe(text)

test('the clock adds up whole seconds, and includes the time while the phone was asleep', async () => {
  const page = await show('CountUpClock', {})
  await call(page, 'start')
  await page.clock.runFor(3500)
  await call(page, 'start')
  await page.clock.runFor(7400)
  await call(page, 'pause')
  await page.clock.runFor(60_000)
  await reads(page, '00:10')
  await call(page, 'start')
  await page.clock.runFor(5400)
  await call(page, 'pause')
  await reads(page, '00:15')
  await call(page, 'start')
  await page.clock.fastForward(3710_000)
  await reads(page, '01:02:05')
  const changes = await page.evaluate(() => stage.changes)
  expect(changes.at(-1)).toEqual({ hour: 1, minute: 2, second: 5, seconds: 3725 })
  expect(changes.map(({ seconds }) => seconds)).toEqual([...Array(16).keys(), 3725])
  await call(page, 'reset')
  await page.clock.runFor(5000)
  await reads(page, '00:00:00')
})

test('the clock can continue from a start value by itself, and only accepts the first change of it', async () => {
  const page = await show('CountUpClock', { minute: 1, second: 3, showColon: false, autoStart: true })
  async function after(props: object, text: string) {
    await page.evaluate((props) => void Object.assign(stage.props, props), props)
    await page.clock.runFor(2000)
    await reads(page, text)
  }
  await after({}, '01分05秒')
  await after({ minute: 10 }, '10分05秒')
  await after({ minute: 20 }, '10分07秒')
  await call(page, 'reset')
  await after({}, '00分02秒')
  await after({ autoStart: false }, '00分02秒')
})
