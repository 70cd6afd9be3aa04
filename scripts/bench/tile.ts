import type { Page } from 'playwright-core'
import type { Book } from '../../server/book'
import { phoneRecords } from '../../server/demo/phone'
import { putOnPhone } from '../putOnPhone'
import { type Bench, type Measure, type Sent, countScripts, median, openHome } from './run'

const TRIES = 3
/** Files that contain a library for charts, rich text, maps or canvases. */
const LIBRARIES = /\/(chartEngine|CuEditor|RichText|mapEngine|canvasEngine)-/

/** The time from the tap on the tile until nothing new appears on the screen, measured by the page itself. */
async function timeUntilUsable(page: Page, tile: string): Promise<number> {
  const watch = await page.evaluateHandle(() => ({
    time: new Promise<number>((done) => {
      const QUIET = 900
      let start = 0
      let drawn = 0
      addEventListener('click', (event) => (start = event.timeStamp), { capture: true, once: true })
      new MutationObserver((changes) => {
        // A ticking clock only changes texts.
        if (!start || !changes.some(({ addedNodes }) => [...addedNodes].some((node) => node instanceof Element))) return
        drawn = 0
        requestAnimationFrame(() => setTimeout(() => (drawn = performance.now())))
      }).observe(document.body, { subtree: true, childList: true })
      setInterval(
        () => drawn && performance.now() - drawn > QUIET && !document.querySelector('[aria-label="加载中"]') && done(drawn - start),
        100,
      )
    }),
  }))
  await page.getByRole('button', { name: tile, exact: true }).tap()
  const time = await watch.evaluate(({ time }) => time)
  if (await page.getByText('加载失败').count()) throw new Error(`${tile} did not load`)
  return time
}

/** Measures a record book with its demo records, once with ten years of them and once with a month. */
export async function tile(bench: Bench, name: string, book: Book) {
  const prepare = async (days: number) => ({ ...(await bench.prepareDemo(book, days)), onPhone: phoneRecords([book], new Date(), days) })
  const month = await prepare(30)
  const decade = await prepare(3650)

  async function open(account: typeof month) {
    const page = await bench.phone(account, 4)
    await openHome(page)
    await page.evaluate(putOnPhone, account.onPhone)
    const scripts = countScripts(page, (path) => !LIBRARIES.test(path))
    const requests = new Map<string, Sent>()
    page.on('request', (request) => {
      const { pathname, search } = new URL(request.url())
      const operation = pathname.split('/modules/')[1]
      if (operation) requests.set(operation, { method: request.method(), path: pathname + search, body: request.postData() ?? undefined })
    })
    const opened = { ms: await timeUntilUsable(page, name), size: scripts(), requests }
    await page.context().close()
    return opened
  }

  return async (): Promise<Measure[]> => {
    // They take turns, so whatever else the machine does slows both equally.
    const tries = []
    for (let i = 0; i < TRIES; i++) tries.push({ few: await open(month), many: await open(decade) })
    const withMonth = median(tries.map(({ few }) => few.ms))
    const { few, many } = tries[0]!
    const measures: Measure[] = [
      {
        title: `${name} opens with ten years, processor slowed 4 times; with a month: ${withMonth.toFixed()} ms`,
        value: median(tries.map(({ many }) => many.ms)),
        unit: 'ms',
        goal: { most: Math.min(1000, Math.round(withMonth * 1.2)) },
      },
      { title: `${name}: its own JavaScript`, value: many.size, unit: 'KB', goal: { most: 30 } },
    ]
    for (const [operation, sent] of many.requests) {
      const short = few.requests.get(operation)
      const comesWhole = short && (await bench.send(decade, sent)).text.length > 10 * (await bench.send(month, short)).text.length
      measures.push({
        title: `${name}: ${operation}${comesWhole ? ', whole' : ''} (p95)`,
        value: await bench.p95(decade, sent),
        unit: 'ms',
        goal: { most: comesWhole ? 50 : 20 },
      })
    }
    return measures
  }
}
