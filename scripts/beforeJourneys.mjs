import { execFileSync } from 'node:child_process'
import { findChromium } from './chromium.mjs'

/** Makes sure that the journeys have a browser and an up-to-date build, however they are started. */
export function setup() {
  process.env.CHROMIUM = findChromium()
  // The build runs in its own process, because the NODE_ENV of the test runner would make it a development build.
  execFileSync(process.execPath, ['--input-type=module', '-e', "await (await import('./scripts/build.mjs')).build()"], {
    stdio: 'inherit',
    env: { ...process.env, NODE_ENV: 'production' },
  })
}
