import { execFileSync } from 'node:child_process'
import { findChromium } from './chromium.mjs'

/** However the journeys are started, they find a browser and the app as its sources stand now. */
export function setup() {
  process.env.CHROMIUM = findChromium()
  // In a process of its own: the test runner's NODE_ENV would make it a build for development.
  execFileSync(process.execPath, ['--input-type=module', '-e', "await (await import('./scripts/build.mjs')).build()"], {
    stdio: 'inherit',
    env: { ...process.env, NODE_ENV: 'production' },
  })
}
