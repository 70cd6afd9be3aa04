import { execFileSync, execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { copyFileSync, existsSync, lstatSync, readFileSync, readlinkSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { constants } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import './npmShell.mjs'
import { draftOf, putInPlace } from './whole.mjs'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
process.chdir(root)
const { node: version, modules } = process.versions
const STAMP = 'node_modules/.installed'
const LIST = 'node_modules/.package-lock.json'

export function fail(line) {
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

/**
 * Whether npm succeeds. If it fails, it leaves the packages as they were. Only if it is killed, some of them may be half-unpacked.
 */
function npm(command, cwd = root) {
  try {
    // A server also needs the packages that build the app. With NODE_ENV=production, npm would leave them out.
    execSync(`npm ${command} --include=dev --no-audit --no-fund --loglevel=error`, { cwd, stdio: 'inherit' })
    return true
  } catch ({ signal, status }) {
    // Some shells return a status instead of the signal.
    if (signal || status === 128 + constants.signals.SIGKILL) fail('npm was killed, probably because there is too little memory.')
    return false
  }
}

/**
 * The build of SQLite only works with one major version of Node.js. A process that has failed to load it can't load a newer
 * build, so another process tries.
 */
export const opensSqlite = () =>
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
  const isBuilt = npm('rebuild better-sqlite3') && opensSqlite()
  if (isBuilt) rmSync(before, { recursive: true, force: true })
  else move(before, build)
  return isBuilt
}

/** Installs all packages into another folder, and then replaces the present ones. */
function installAnew() {
  console.log('Installing packages; the first time takes a minute or two …')
  const draft = draftOf('packages')
  for (const file of ['package.json', 'package-lock.json', '.npmrc']) if (existsSync(file)) copyFileSync(file, join(draft, file))
  const isInstalled = npm('ci', draft)
  // A folder that is a volume of its own can't be replaced, so npm replaces what is in it.
  const isInPlace = isInstalled && (succeeds(() => putInPlace(join(draft, 'node_modules'), 'node_modules')) || npm('ci'))
  rmSync(draft, { recursive: true, force: true })
  return isInPlace
}

/**
 * Only changes the packages that differ. What is already built stays, and what a running server uses. Without --no-save, npm 10
 * would change the lock file, and the next `git pull` would fail.
 */
function update() {
  console.log('Installing packages …')
  return npm('install --no-save --prefer-offline')
}

/**
 * Installs the packages of the lock file for the current version of Node.js, if they are missing or if one of the two has
 * changed.
 */
export function install() {
  const [major, minor] = version.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) fail(`Tessaly needs Node.js 20.19 or newer; this is ${version}.`)
  if (/[#?]/.test(root)) fail(`The app can't be built in a folder with "#" or "?" in its path. Rename it: ${root}`)
  // If this work tree uses the packages of another one, it doesn't change them.
  if (lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink()) {
    if (opensSqlite()) return
    fail(
      `SQLite isn't built for Node.js ${version}: run "npm run build" in ${dirname(resolve(readlinkSync('node_modules')))}, whose packages these are.`,
    )
  }
  const machine = `${process.platform}-${process.arch}`
  const wanted = `${modules} ${createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')} ${machine}`
  // The stamps of earlier versions don't name the machine. Without one, somebody has called npm, which writes its list last.
  const stamp = existsSync(STAMP) ? readFileSync(STAMP, 'utf8') : existsSync(LIST) ? 'by npm' : ''
  if (stamp === wanted) return
  const areWhole = stamp && [machine, undefined].includes(stamp.split(' ')[2])
  // Interrupted, npm leaves half-unpacked packages, which it would take for installed ones the next time. They have an empty stamp.
  const mark = (text) => areWhole && writeFileSync(STAMP, text)
  mark('')
  if (!(areWhole ? update() : installAnew())) {
    mark(stamp)
    fail(
      'The packages could not be installed; npm says above why. SQLite is compiled where none is ready for this machine: that needs python3, make and g++.',
    )
  }
  if (!opensSqlite() && !rebuildSqlite()) {
    mark(stamp)
    fail(
      `SQLite could not be built for Node.js ${version}; npm says above why. Install python3, make and g++, or go back to the Node.js from before, then start again.`,
    )
  }
  writeFileSync(STAMP, wanted)
}
