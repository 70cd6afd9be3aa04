// npm run check: types, lint and format of what changed since the last check, and the rules' tests that uncommitted changes touch.
import { spawnSync } from 'node:child_process'
import { resolve } from 'node:path'
import { install } from './install.mjs'
import { misplacedLines, missingLines } from './missingLines.mjs'

install()
function fails([name, ...args]) {
  const { status } = spawnSync(`node_modules/.bin/${name}`, args, { stdio: 'inherit' })
  if (status !== 0) console.error(`${name} found something.`)
  return status !== 0
}

/** Runs the quick checks, each with what it remembers in dist/cache; answers how many failed. */
export function check() {
  const faults = [...missingLines(), ...misplacedLines()]
  for (const fault of faults) console.error(fault)
  return faults.length || checks.filter(fails).length
}
const checks = [
  ['vue-tsc', '-p', '.'],
  ['oxlint', '--quiet'],
  ['prettier', '--check', '--log-level', 'warn', '--cache', '--cache-location', 'dist/cache/format.json', '.'],
]

/** The rules' tests that uncommitted changes touch; answers whether one failed. */
async function rulesFail() {
  const { createVitest } = await import('vitest/node')
  const vitest = await createVitest('test', { watch: false, changed: true, project: ['Asia/Shanghai', 'America/New_York'] })
  await vitest.standalone()
  const touched = await vitest.getRelevantTestSpecifications()
  // A new screen's file is imported by nothing yet.
  const addresses = vitest.getModuleSpecifications(resolve('app/pages.test.ts'))
  await vitest.runTestSpecifications([...new Set([...touched, ...addresses])])
  await vitest.close()
  return !!process.exitCode
}

if (process.argv[1]?.endsWith('check.mjs')) {
  if (check() || (await rulesFail())) process.exit(1)
  console.log('Types, lint, format and rules are sound.')
}
