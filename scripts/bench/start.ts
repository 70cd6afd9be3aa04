import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import bill from '../../server/books/bill/bill'
import billType from '../../server/books/bill/billType'
import { type Bench, CHROMIUM, type Measure, PHONE, callOf, median, signInScript } from './run'

const BILLS = 80
const STARTS = 9

/**
 * From a closed browser to the bills of the month, opened by their address. Over https, the service worker keeps the app's files
 * on the phone. Over http there is only the browser's cache.
 */
export function start(bench: Bench) {
  const account = bench.prepare((house, account) => {
    const call = callOf(house, account)
    const types = ['餐饮', '交通', '购物'].map((name) => billType.insert(call, { name, type: 0 }))
    const dayOfMonth = Number(call.today.slice(-2))
    for (let i = 0; i < BILLS; i++)
      bill.insert(call, {
        time: `${call.today.slice(0, -2)}${String(1 + (i % dayOfMonth)).padStart(2, '0')}`,
        amount: i + 1,
        type: 0,
        itemId: types[i % types.length],
        remark: '和同事',
      })
  })

  async function timeOf(profile: string, serviceWorkers: 'allow' | 'block', staysFor = 0): Promise<number> {
    const options = { executablePath: CHROMIUM, viewport: PHONE, isMobile: true, hasTouch: true, baseURL: bench.url, serviceWorkers }
    const phone = await chromium.launchPersistentContext(profile, options)
    await phone.addInitScript(signInScript(account))
    await phone.addInitScript(() => {
      new MutationObserver((_, observer) => {
        if (!document.querySelector('.bill')) return
        observer.disconnect()
        requestAnimationFrame(() => setTimeout(() => console.info('bills', performance.now())))
      }).observe(document, { subtree: true, childList: true })
    })
    const page = phone.pages()[0]!
    await (await phone.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 })
    const [told] = await Promise.all([
      page.waitForEvent('console', (message) => message.text().startsWith('bills')),
      page.goto('/pages/bill/listBill'),
    ])
    await page.waitForTimeout(staysFor)
    await phone.close()
    return Number(told.text().split(' ')[1])
  }

  return async (): Promise<Measure[]> => {
    const measures: Measure[] = []
    for (const [kept, serviceWorkers] of [
      ["with the app's files on the phone", 'allow'],
      ["from the browser's cache", 'block'],
    ] as const) {
      const profile = mkdtempSync(join(tmpdir(), 'tessaly-start-'))
      // The service worker keeps the files once the app has been open for a while, and the browser keeps compiled code after
      // several starts.
      for (const staysFor of [15_000, 2000, 2000]) await timeOf(profile, serviceWorkers, staysFor)
      const times: number[] = []
      for (let i = 0; i < STARTS; i++) times.push(await timeOf(profile, serviceWorkers))
      rmSync(profile, { recursive: true, force: true })
      measures.push({
        title: `From a closed browser to the month's bills, ${kept}, processor slowed 4 times`,
        value: median(times),
        unit: 'ms',
        goal: { most: 1000 },
      })
    }
    return measures
  }
}
