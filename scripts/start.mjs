// npm start: installs what is missing, builds and serves. npm run build stops before serving.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { currentStamp, hasBuild } from './build.mjs'
import { opensSqlite } from './install.mjs'

/**
 * Names the code whose build was killed. The next start doesn't try it again: that would take a minute, and systemd ends a service
 * as soon as one of its programs is killed for its memory.
 */
const KILLED = 'dist/.killed'
const wasKilled = () => existsSync(KILLED) && readFileSync(KILLED, 'utf8') === currentStamp()

/** Installs and builds in another process, so that its memory is freed, and so that this one can tell if it was killed. */
async function prepare() {
  const [code, signal] = await once(spawn(process.execPath, ['scripts/prepare.mjs'], { stdio: 'inherit' }), 'exit')
  try {
    if (signal) writeFileSync(KILLED, currentStamp())
    else rmSync(KILLED, { force: true })
  } catch {
    // The server's own user may only read this folder.
  }
  return code === 0
}

const isServing = !process.argv.includes('--build-only')
const canServe = () => hasBuild() && opensSqlite()
const isReady = !(isServing && wasKilled() && canServe()) && (await prepare())
if (wasKilled()) console.error('The build was killed, probably because it needs up to 1 GB of memory.')
if (!isReady && !(isServing && canServe())) process.exit(1)
if (!isReady) console.error('So the last complete build is served. "npm run build" tries again.')
if (isServing) await import('../dist/server/main.mjs')
