import { execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, lstatSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import './npmShell.mjs'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
process.chdir(root)

/** Installs the packages of the lock file, when they aren't there yet or the file has changed. */
export function install() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    console.error(`Tessaly needs Node.js 20.19 or newer; this is ${process.versions.node}.`)
    process.exit(1)
  }
  // A work tree that links to another's packages leaves them to that one.
  if (lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink()) return
  const stamp = 'node_modules/.installed'
  const wanted = createHash('sha256').update(readFileSync('package-lock.json')).update(process.versions.modules).digest('hex')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  const first = !existsSync('node_modules')
  console.log(first ? 'Installing packages; the first time takes a minute or two …' : 'Installing packages …')
  // Only a first installation starts from nothing; later ones keep what is built already, and what a running server uses.
  // Without --no-save npm 10 rewrites the lock file, and the next update couldn't be pulled.
  const how = first ? 'ci' : 'install --no-save --prefer-offline'
  try {
    // What builds the app is needed on a server, too, where NODE_ENV=production would have npm leave it out.
    execSync(`npm ${how} --include=dev --no-audit --no-fund --loglevel=error`, { stdio: 'inherit' })
  } catch {
    console.error(
      'The packages could not be installed; npm says above why. SQLite is compiled where none is ready for this machine: that needs python3, make and g++.',
    )
    process.exit(1)
  }
  writeFileSync(stamp, wanted)
}
