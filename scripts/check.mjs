// npm run check: types, lint and format of what changed since the last check, and the rules' tests that uncommitted changes touch.
import { spawnSync } from 'node:child_process'
import { install } from './install.mjs'

install()
function fails([name, ...args]) {
  const { status } = spawnSync(`node_modules/.bin/${name}`, args, { stdio: 'inherit' })
  if (status !== 0) console.error(`${name} found something.`)
  return status !== 0
}

/** Runs the quick checks, each with what it remembers in dist/cache; answers how many failed. */
export const check = () =>
  [
    ['vue-tsc', '-p', '.'],
    ['oxlint', '--quiet'],
    ['prettier', '--check', '--log-level', 'warn', '--cache', '--cache-location', 'dist/cache/format.json', '.'],
  ].filter(fails).length

if (process.argv[1]?.endsWith('check.mjs')) {
  const rules = ['vitest', 'run', '--changed', '--passWithNoTests', '--project', 'Asia/Shanghai', '--project', 'America/New_York']
  process.exit(check() || fails(rules) ? 1 : 0)
}
