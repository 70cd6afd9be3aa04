// npm test: everything that has to hold before a change lands.
import { install } from './install.mjs'

install()
const { findChromium } = await import('./chromium.mjs')
const chromium = findChromium()
if (!chromium) {
  console.error('The tests need a browser: install the package "chromium", or name one in the setting CHROMIUM.')
  process.exit(1)
}
process.env.CHROMIUM = chromium

const { check } = await import('./check.mjs')
const { build } = await import('./build.mjs')
const sound = check()
await build()

const { startVitest } = await import('vitest/node')
const vitest = await startVitest('test', process.argv.slice(2), { watch: false })
const tests = vitest.state.getFiles().flatMap((file) => collect(file))
const failed = tests.filter((test) => test.result?.state === 'fail').length
const passed = tests.filter((test) => test.result?.state === 'pass').length
await vitest.close()
console.log(`${passed} passed, ${failed} failed`)
process.exit(sound && passed && !failed && !process.exitCode ? 0 : 1)

function collect(task) {
  return task.type === 'test' ? [task] : (task.tasks ?? []).flatMap(collect)
}
