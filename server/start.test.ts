import { spawn } from 'node:child_process'
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { once } from 'node:events'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'

/* Installing and starting, in a folder that only has the scripts for it. Another program stands for npm. */

let root: string
const at = (...path: string[]) => join(root, ...path)
function put(path: string, text: string) {
  mkdirSync(at(path, '..'), { recursive: true })
  writeFileSync(at(path), text, { mode: 0o700 })
}
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'tessaly-'))
  cpSync('scripts', at('scripts'), { recursive: true })
  for (const folder of ['app', 'model', 'server']) mkdirSync(at(folder))
  for (const file of ['package.json', 'package-lock.json', 'vite.config.ts', 'index.html']) put(file, '{}')
  // It unpacks half a package first, and may be killed there, alone or together with the program that has called it.
  put(
    'bin/npm',
    `#!/bin/sh
echo $1 >> ${at('npm.log')}
if [ "$OFFLINE" ]; then exit 1; fi
mkdir -p node_modules/better-sqlite3
echo '{}' > node_modules/better-sqlite3/package.json
if [ "$INTERRUPTED" ]; then eval kill -9 $INTERRUPTED; fi
echo 'module.exports = class {}' > node_modules/better-sqlite3/index.js
echo '{}' > node_modules/.package-lock.json`,
  )
})
afterEach(() => rmSync(root, { recursive: true, force: true }))

/** Returns what it has printed. It has its own group of processes, like a command in a terminal. */
async function run(args: string[], env = {}): Promise<string> {
  const options = { cwd: root, env: { ...process.env, PATH: `${at('bin')}:${process.env.PATH}`, ...env }, detached: true }
  const child = spawn(process.execPath, args, options)
  let told = ''
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (told += text))
  const [code] = await once(child, 'close')
  return code === 0 ? told : `${told}failed`
}
const install = (env?: object) => run(['--input-type=module', '-e', "(await import('./scripts/install.mjs')).install()"], env)
const STAMP = 'node_modules/.installed'

/** What npm was asked to do since the last call. */
function asked(): string {
  const log = at('npm.log')
  const lines = existsSync(log) ? readFileSync(log, 'utf8') : ''
  rmSync(log, { force: true })
  return lines.trim().split('\n').join(' ')
}

test('an installation that was interrupted begins anew, and a finished one is only updated', async () => {
  await install({ INTERRUPTED: '0' })
  expect(existsSync(at('node_modules'))).toBe(false)
  await install()
  const finished = readFileSync(at(STAMP), 'utf8')
  expect(asked()).toBe('ci ci')
  await install()
  expect(asked()).toBe('')

  // An earlier version, which a running server may still use, and whose stamp doesn't name the kind of machine.
  put('node_modules/used/index.js', '')
  put(STAMP, '1 before')
  await install()
  expect(existsSync(at('node_modules/used'))).toBe(true)
  put('package-lock.json', '{ }')
  await install({ INTERRUPTED: '0' })
  await install()
  expect(existsSync(at('node_modules/used'))).toBe(false)
  put('package-lock.json', '{  }')
  await install({ INTERRUPTED: '$$' })
  await install()
  expect(asked()).toBe('install install ci install ci')
  // The whole folder was copied from another kind of machine.
  put(STAMP, finished.replace(/\S+$/, 'another-one'))
  await install()
  expect(asked()).toBe('ci')
})

test('without a connection, the packages stay, and an earlier version of the app can be used again', async () => {
  await install()
  const used = readFileSync(at('package-lock.json'), 'utf8')
  put('package-lock.json', '{ }')
  expect(await install({ OFFLINE: '1' })).toMatch(/could not be installed.*\nfailed$/)
  put('package-lock.json', used)
  expect(await install({ OFFLINE: '1' })).toBe('')
  expect(asked()).toBe('ci install')
  // Somebody else has called npm.
  rmSync(at(STAMP))
  await install()
  expect(asked()).toBe('install')
})

test.each([
  ['is killed', 'process.kill(process.pid, "SIGKILL")', /^The build was killed, .*\n/],
  ['fails', 'console.error("why"); process.exit(1)', /^why\n/],
])('if a build %s, npm run build fails, and npm start serves the last complete one', async (_title, prepare, why) => {
  put('scripts/prepare.mjs', prepare)
  put('dist/server/main.mjs', 'console.log("served")')
  expect(await run(['scripts/start.mjs'])).toMatch(new RegExp(`${why.source}failed$`))
  await install()
  put('dist/.built', 'before')
  expect(await run(['scripts/start.mjs', '--build-only'])).toMatch(new RegExp(`${why.source}failed$`))
  expect(await run(['scripts/start.mjs'])).toMatch(new RegExp(`${why.source}So the last complete build is served.*\nserved\n$`))
})
