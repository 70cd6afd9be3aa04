import type { Page } from 'playwright-core'
import { type Account, type Bench, type Measure, asking, callOf, countScripts, median, openHome } from './run'

async function requestsPerSecond(bench: Bench, account: Account): Promise<number> {
  const until = performance.now() + 4000
  let count = 0
  await Promise.all(
    Array.from({ length: 48 }, async () => {
      while (performance.now() < until) {
        await bench.send(account, asking('listLink'))
        count++
      }
    }),
  )
  return count / 4
}

/**
 * The time from opening the address until the tiles are on the screen. The page measures it itself, because watching it from
 * outside would slow it down.
 */
async function timeUntilGrid(page: Page): Promise<number> {
  await page.addInitScript(() => {
    new MutationObserver((_, observer) => {
      if (!document.querySelector('.tile')) return
      observer.disconnect()
      requestAnimationFrame(() => setTimeout(() => console.info('grid', performance.now())))
    }).observe(document, { subtree: true, childList: true })
  })
  const [told] = await Promise.all([page.waitForEvent('console', (message) => message.text().startsWith('grid')), page.goto('/')])
  return Number(told.text().split(' ')[1])
}

/** The first screen, the start, and the speed of the server with a simple list. */
export function ground(bench: Bench) {
  const account = bench.prepare((house, account) => {
    const call = callOf(house, account)
    for (let i = 0; i < 10; i++) call.house.kind('link').insert(call, { url: `https://example.com/${i}`, info: `第${i}个` })
  })

  return async (): Promise<Measure[]> => {
    const page = await bench.phone(account)
    const scripts = countScripts(page)
    await openHome(page)
    const first = scripts()
    await page.context().close()

    const starts: number[] = []
    for (let i = 0; i < 5; i++) {
      const slow = await bench.phone(account, 4)
      starts.push(await timeUntilGrid(slow))
      await slow.context().close()
    }
    return [
      { title: 'JavaScript of the first screen, gzipped', value: first, unit: 'KB', goal: { most: 75 } },
      {
        title: 'Start to usable home grid, processor slowed 4 times',
        value: median(starts),
        unit: 'ms',
        goal: { most: 1000 },
      },
      { title: 'Signed-in list requests', value: await requestsPerSecond(bench, account), unit: '/s', goal: { least: 3000 } },
    ]
  }
}
