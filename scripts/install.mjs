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

// What builds the app is needed on a server, too, where NODE_ENV=production would have npm leave it out.
const npm = (command) =>
  succeeds(() => execSync(`npm ${command} --include=dev --no-audit --no-fund --loglevel=error`, { stdio: 'inherit' }))

/** It is built for one major version of Node.js. Whoever has failed to load it can't load a newer build: so another process tries. */
const opensSqlite = () =>
  succeeds(() => execFileSync(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:')"], { stdio: 'ignore' }))

/** The build from before is put aside: a running server goes on with it, and so does whoever returns to his earlier Node.js. */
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

/** Installs the packages of the lock file for the Node.js that runs, when they aren't there yet or one of the two has changed. */
export function install() {
  const [major, minor] = version.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) fail(`Tessaly needs Node.js 20.19 or newer; this is ${version}.`)
  // A work tree that links to another's packages leaves them to that one.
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
  // Only a first installation starts from nothing; later ones keep what is built already, and what a running server uses.
  // Without --no-save npm 10 rewrites the lock file, and the next update couldn't be pulled.
  if (!npm(first ? 'ci' : 'install --no-save --prefer-offline'))
    fail(
      'The packages could not be installed; npm says above why. SQLite is compiled where none is ready for this machine: that needs python3, make and g++.',
    )
  if (!opensSqlite()) rebuildSqlite()
  writeFileSync(stamp, wanted)
}
