import { execFileSync, execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, lstatSync, readFileSync, readlinkSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import './npmShell.mjs'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
process.chdir(root)
const { node: version, modules } = process.versions

function fail(line) {
  console.error(line)
  process.exit(1)
}

function succeeds(work) {
  try {
    work()
    return true
  } catch {
    return false
  }
}

// A server also needs the packages that build the app. With NODE_ENV=production, npm would leave them out.
const npm = (command) =>
  succeeds(() => execSync(`npm ${command} --include=dev --no-audit --no-fund --loglevel=error`, { stdio: 'inherit' }))

/**
 * The build of SQLite only works with one major version of Node.js. A process that has failed to load it can't load a newer
 * build, so another process tries.
 */
const opensSqlite = () =>
  succeeds(() => execFileSync(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:')"], { stdio: 'ignore' }))

/**
 * The old build is moved away, not deleted. A running server still uses it, and so does anybody who goes back to the earlier
 * version of Node.js.
 */
function rebuildSqlite() {
  const build = 'node_modules/better-sqlite3/build'
  const before = `${build}-before`
  const move = (from, to) => {
    if (!existsSync(from)) return
    rmSync(to, { recursive: true, force: true })
    renameSync(from, to)
  }
  console.log(`Building SQLite for Node.js ${version} …`)
  move(build, before)
  if (npm('rebuild better-sqlite3') && opensSqlite()) return rmSync(before, { recursive: true, force: true })
  move(before, build)
  fail(
    `SQLite could not be built for Node.js ${version}; npm says above why. Install python3, make and g++, or go back to the Node.js from before, then start again.`,
  )
}

/**
 * Installs the packages of the lock file for the current version of Node.js, if they are missing or if one of the two has
 * changed.
 */
export function install() {
  const [major, minor] = version.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) fail(`Tessaly needs Node.js 20.19 or newer; this is ${version}.`)
  // If this work tree uses the packages of another one, it doesn't change them.
  if (lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink()) {
    if (opensSqlite()) return
    fail(
      `SQLite isn't built for Node.js ${version}: run "npm run build" in ${dirname(resolve(readlinkSync('node_modules')))}, whose packages these are.`,
    )
  }
  const stamp = 'node_modules/.installed'
  const wanted = `${modules} ${createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')}`
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  const first = !existsSync('node_modules')
  console.log(first ? 'Installing packages; the first time takes a minute or two …' : 'Installing packages …')
  // Only the first installation starts from nothing. Later ones keep what is already built, and what a running server uses. Without
  // --no-save, npm 10 would change the lock file, and the next `git pull` would fail.
  if (!npm(first ? 'ci' : 'install --no-save --prefer-offline'))
    fail(
      'The packages could not be installed; npm says above why. SQLite is compiled where none is ready for this machine: that needs python3, make and g++.',
    )
  if (!opensSqlite()) rebuildSqlite()
  writeFileSync(stamp, wanted)
}
