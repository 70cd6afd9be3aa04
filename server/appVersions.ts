import { copyFileSync, existsSync, mkdirSync, readFileSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { makeWhole } from './wholeFolder'

const KEPT = 5

/**
 * The versions of the app that this house serves. They live in the data folder: a build replaces what lies beside
 * the code while a server runs, and phones that hold the page of an earlier version still fetch its files.
 */
export interface Versions {
  /** The newest one, whole. */
  newest: string
  /** Those before it, the latest first. */
  earlier: string[]
}

/** Each build names itself in this file, and its folder among the versions bears the same name. */
const NAME_FILE = '.version'
const nameIn = (folder: string) => readFileSync(join(folder, NAME_FILE), 'utf8')

/** Takes in the app as it was last built. */
export function takeInVersion(built: string, dataDir: string): Versions {
  if (!existsSync(join(built, NAME_FILE))) return { newest: built, earlier: [] }
  const folder = join(dataDir, 'app')
  const newest = join(folder, nameIn(built))
  const earlier = versionsIn(folder).filter((version) => version !== newest)
  try {
    if (!existsSync(newest)) makeWhole(newest, (folder) => copyFiles(built, folder))
    const now = new Date()
    utimesSync(newest, now, now)
    return { newest, earlier }
  } catch (error) {
    // A full disk, most likely. The app is served all the same, until the next build.
    console.error(`The app couldn't be kept in ${folder}: ${(error as Error).message}`)
    return { newest: existsSync(newest) ? newest : built, earlier }
  }
}

/** For a server that has its port: one that fails to get it must take nothing from the one that runs. */
export function forgetOldVersions(dataDir: string) {
  for (const version of versionsIn(join(dataDir, 'app')).slice(KEPT)) rmSync(version, { recursive: true, force: true })
}

/** Whatever else lies there is somebody else's: it is neither served nor removed. */
function isVersion(folder: string, name: string): boolean {
  try {
    return /^[\da-f]{64}$/.test(name) && nameIn(join(folder, name)) === name
  } catch {
    return false
  }
}

function versionsIn(folder: string): string[] {
  if (!statSync(folder, { throwIfNoEntry: false })?.isDirectory()) return []
  const startOf = (version: string) => statSync(version).mtimeMs
  return readdirSync(folder)
    .filter((name) => isVersion(folder, name))
    .map((name) => join(folder, name))
    .sort((a, b) => startOf(b) - startOf(a))
}

/** Not cpSync: that takes along the modes of folders, and a read-only one could never be removed. */
function copyFiles(from: string, to: string) {
  for (const name of readdirSync(from, { recursive: true }) as string[]) {
    if (statSync(join(from, name)).isDirectory()) continue
    mkdirSync(dirname(join(to, name)), { recursive: true })
    copyFileSync(join(from, name), join(to, name))
  }
}
