import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { buildApp } from './app'
import { type TestHouse, openTestHouse } from './testHouse'
import { forgetOldVersions, takeInVersion } from './appVersions'

let t: TestHouse
beforeEach(async () => void (t = await openTestHouse()))
afterEach(() => t.close())

const inFolder = (...path: string[]) => join(t.house.settings.dataDir, ...path)

/** Like a real build, this deletes the files of the previous one. */
function build(version: string) {
  rmSync(inFolder('built'), { recursive: true, force: true })
  mkdirSync(inFolder('built/assets'), { recursive: true })
  mkdirSync(inFolder('built/profile'))
  writeFileSync(inFolder('built/.version'), version.repeat(64))
  writeFileSync(inFolder('built/index.html'), `page ${version}`)
  writeFileSync(inFolder(`built/assets/${version}.js`), version)
}
async function serve() {
  const app = await buildApp(t.house, takeInVersion(inFolder('built'), inFolder()))
  return async (path: string) => {
    const { statusCode, body } = await app.inject(path)
    return statusCode === 200 ? body : statusCode
  }
}

test("a build doesn't affect the running server, and the next server still has the files of earlier versions", async () => {
  build('1')
  const first = await serve()
  build('2')
  expect([await first('/'), await first('/pages/nav/me'), await first('/assets/1.js')]).toEqual(['page 1', 'page 1', '1'])

  const second = await serve()
  expect([await second('/'), await second('/assets/2.js'), await second('/assets/1.js')]).toEqual(['page 2', '2', '1'])
  expect([await first('/'), await first('/assets/1.js')]).toEqual(['page 1', '1'])
  expect(await second('/assets/0.js')).toBe(404)

  for (const version of ['3', '4', '5', '6']) {
    build(version)
    await serve()
  }
  forgetOldVersions(inFolder())
  const last = await serve()
  expect([await last('/'), await last('/assets/2.js'), await last('/assets/1.js')]).toEqual(['page 6', '2', 404])
})

test("other files in the folder are neither served nor deleted, and don't prevent a start", async () => {
  const others = Array.from({ length: 8 }, (_, i) => `year ${i}`)
  for (const name of others) mkdirSync(inFolder('app', name, 'assets'), { recursive: true })
  for (const file of ['.DS_Store', 'year 1/assets/taxes.txt', '3'.repeat(64)]) writeFileSync(inFolder('app', file), 'mine')
  build('1')
  const get = await serve()
  forgetOldVersions(inFolder())
  expect([await get('/'), await get('/assets/taxes.txt')]).toEqual(['page 1', 404])
  expect(readdirSync(inFolder('app')).sort()).toEqual(['.DS_Store', '1'.repeat(64), '3'.repeat(64), ...others])
})

test('the page names the files of its screen, for a phone with a service worker as modules', async () => {
  build('1')
  writeFileSync(inFolder('built/index.html'), '<title>')
  const screens = { '/': ['start.js'], '/pages/memo/listMemo': ['start.js', 'memo.js', 'memo.css'] }
  writeFileSync(inFolder('built/.screens'), JSON.stringify(screens))
  const app = await buildApp(t.house, takeInVersion(inFolder('built'), inFolder()))
  const linksIn = async (url: string, headers = {}) =>
    [...(await app.inject({ url, headers })).body.matchAll(/rel="(\w+)"(?: as="(\w+)")?.*?href="\/(.+?)"/g)].map((link) =>
      link.slice(1).join(' '),
    )
  expect(await linksIn('/?tab=1')).toEqual(['preload script start.js'])
  expect(await linksIn('/pages/memo/listMemo?id=1')).toEqual([
    'preload script start.js',
    'preload script memo.js',
    'preload style memo.css',
  ])
  expect(await linksIn('/', { 'service-worker-navigation-preload': 'true' })).toEqual(['modulepreload  start.js'])
})
