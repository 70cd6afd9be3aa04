import { createHash } from 'node:crypto'
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { createAccount } from '../server/account/account'
import { issueToken } from '../server/account/signIn'
import { openHouse } from '../server/openHouse'
import { readSettings } from '../server/settings'
import { screen } from './journey'
import { killablePhone } from './killablePhone'
import { button } from './reading'
import { realServer } from './realServer'

/** A phone that has stored the whole app, and the server that it comes from. */
async function prepared() {
  const server = realServer()
  const house = openHouse(readSettings({ DATA_DIR: server.dataDir }))
  const id = createAccount({ house, store: house.store, user: 0, now: new Date() }, '小明')
  const token = issueToken(house.store, id, new Date())
  house.store.close()
  await server.start()

  const phone = killablePhone(server, { id, token }, { serviceWorkers: 'allow' })
  const page = await phone.start()
  await page.goto('/')
  await button(page, '日记').waitFor()
  await page.waitForFunction(() => navigator.serviceWorker.controller, undefined, { timeout: 120_000 })
  return { server, phone, page }
}

test('without a connection, the app starts and the books on the phone work, and the others load once there is one', async () => {
  const { server, phone } = await prepared()
  await phone.kill()
  await server.stop()

  const page = await phone.start()
  await page.goto('/')
  await button(page, '生长曲线').tap()
  const growth = screen(page, 'growth/indexGrowth')
  await growth.getByRole('textbox', { name: '身高' }).fill('105')
  await button(growth, '添加记录').tap()
  await page.getByText('记录添加成功').waitFor()

  const open = async (path: string) => {
    const tab = await page.context().newPage()
    await tab.goto(`/pages/${path}`)
    return screen(tab, path)
  }
  const links = await open('website/listWebsite')
  const moods = await open('mood/addMood')
  for (const screen of [links, moods]) await screen.getByText('网络请求失败').waitFor()
  // Missing data doesn't show as an error, because the form can be filled in without it.
  const anniversary = await open('countdownDay/addCountdownDay')
  await server.start()
  await links.getByText('加载失败').waitFor({ state: 'detached' })
  await moods.getByRole('radio', { name: '开心' }).waitFor()
  await anniversary.getByText('当天提醒').waitFor()
}, 300_000)

/** Builds the next version of the app, with a mark on its page. Returns the program that serves it. */
function nextVersion(): string {
  // The folder is beside the other version, where the server finds its packages.
  const folder = mkdtempSync('dist/next-')
  onTestFinished(() => rmSync(folder, { recursive: true }))
  for (const part of ['app', 'server']) cpSync(`dist/${part}`, `${folder}/${part}`, { recursive: true })
  const change = (file: string, of: RegExp, into: string) => {
    const text = readFileSync(`${folder}/app/${file}`, 'utf8').replace(of, into)
    writeFileSync(`${folder}/app/${file}`, text)
    rmSync(`${folder}/app/${file}.br`, { force: true })
    return createHash('sha256').update(text).digest('base64')
  }
  const digest = change('index.html', /<html/, '<html data-next')
  change('worker.js', /(url:"\/index.html",revision:")[^"]+(",integrity:"sha256-)[^"]+/, `$1next$2${digest}`)
  change('worker.js', /"tessaly-\w+"/g, '"tessaly-next"')
  change('.version', /.+/, 'next')
  return `${folder}/server/main.mjs`
}

test('a new version is used at the next start, and soon works without a connection, too, once the phone has room for it', async () => {
  const { server, page } = await prepared()
  const isNext = (page: Page) => page.evaluate(() => 'next' in document.documentElement.dataset)
  expect(await isNext(page)).toBe(false)
  await server.stop()
  await server.start(nextVersion())
  const downloads: string[] = []
  page.context().on('request', (request) => request.url().includes('/texts-') && downloads.push(request.url()))
  const phone = await page.context().newCDPSession(page)
  const { usage } = await page.evaluate(() => navigator.storage.estimate())
  await phone.send('Storage.overrideQuotaForOrigin', { origin: server.url, quotaSize: usage! + 3_000_000 })
  await page.reload()
  expect(await isNext(page)).toBe(true)
  const update = () => page.evaluate(async () => void (await (await navigator.serviceWorker.getRegistration())!.update()))
  await update()
  await expect.poll(() => page.evaluate(async () => !(await navigator.serviceWorker.getRegistration())!.installing)).toBe(true)
  expect(downloads).toEqual([])
  await phone.send('Storage.overrideQuotaForOrigin', { origin: server.url })
  await update()
  const whole = async () => {
    const worker = (await navigator.serviceWorker.getRegistration())!
    return !worker.installing && !worker.waiting && caches.has('tessaly-next')
  }
  await expect.poll(() => page.evaluate(whole), { timeout: 120_000 }).toBe(true)
  await server.stop()
  await page.reload()
  expect(await isNext(page)).toBe(true)
  await button(page, '日记').waitFor()
}, 300_000)
