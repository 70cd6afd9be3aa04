// npm run check: checks types, lint and format of what has changed since the last check. Then it checks the declarations of all
// books, and runs the tests of rules that are affected by uncommitted changes.
import { spawnSync } from 'node:child_process'
import { resolve } from 'node:path'
import { install } from './install.mjs'
import { misplacedLines, missingLines } from './missingLines.mjs'

install()
function fails([name, ...args]) {
  const { status } = spawnSync(`node_modules/.bin/${name}`, args, { stdio: 'inherit' })
  if (status !== 0) console.error(`${name} has found problems.`)
  return status !== 0
}

/** Runs the quick checks. They store their results in dist/cache. Returns the number of failures. */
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

/** Runs the tests of rules that are affected by uncommitted changes. Returns whether one has failed. */
async function rulesFail() {
  const { createVitest } = await import('vitest/node')
  const vitest = await createVitest('test', { watch: false, changed: true, project: ['Asia/Shanghai', 'America/New_York', 'server'] })
  await vitest.standalone()
  const touched = (await vitest.getRelevantTestSpecifications()).filter(({ project }) => project.name !== 'server')
  // No other file imports a new screen or a new book yet. So the addresses are always tested, and a server is always opened, which
  // checks all books.
  const always = ['app/pages.test.ts', 'server/ownedKind.test.ts'].flatMap((file) => vitest.getModuleSpecifications(resolve(file)))
  await vitest.runTestSpecifications([...new Set([...touched, ...always])])
  await vitest.close()
  return !!process.exitCode
}

if (process.argv[1]?.endsWith('check.mjs')) {
  if (check() || (await rulesFail())) process.exit(1)
  console.log('No problems were found.')
}
