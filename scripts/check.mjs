// npm run check: types, lint, format and the tests of the rules. Quick enough to run before each commit.
import { spawnSync } from 'node:child_process'
import { install } from './install.mjs'

install()
/** Runs the quick checks; answers whether all passed. */
export function check() {
  const steps = [
    ['vue-tsc', '-p', '.'],
    ['oxlint', '--quiet'],
    ['prettier', '--check', '--log-level', 'warn', '.'],
  ]
  return steps.every(([name, ...args]) => {
    const { status } = spawnSync(`node_modules/.bin/${name}`, args, { stdio: 'inherit' })
    if (status) console.error(`${name} found something.`)
    return status === 0
  })
}

if (process.argv[1]?.endsWith('check.mjs')) {
  const tests = () =>
    spawnSync('node_modules/.bin/vitest', ['run', '--project', 'Asia/Shanghai', '--project', 'America/New_York'], { stdio: 'inherit' })
      .status
  process.exit(check() && tests() === 0 ? 0 : 1)
}
