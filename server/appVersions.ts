import { copyFileSync, existsSync, mkdirSync, readFileSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { makeWhole } from './wholeFolder'

const KEPT = 5

/**
 * The versions of the app that this server offers. They are in the data folder, because a build replaces the files beside the
 * code while a server is running, and phones that still show an earlier version go on fetching its files.
 */
export interface Versions {
  /** The folder of the newest version, which is complete. */
  newest: string
  /** The folders of the versions before it, the latest first. */
  earlier: string[]
}

/** Each build writes its name into this file. The folder of the version has the same name. */
const NAME_FILE = '.version'
const nameIn = (folder: string) => readFileSync(join(folder, NAME_FILE), 'utf8')

/** Copies the latest build of the app into the data folder. */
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
    // Most likely the disk is full. The app is served all the same, until the next build.
    console.error(`The app couldn't be kept in ${folder}: ${(error as Error).message}`)
    return { newest: existsSync(newest) ? newest : built, earlier }
  }
}

/**
 * Only call this once the server has its port. A server that doesn't get it must not delete anything that the running one uses.
 */
export function forgetOldVersions(dataDir: string) {
  for (const version of versionsIn(join(dataDir, 'app')).slice(KEPT)) rmSync(version, { recursive: true, force: true })
}

/** Anything else in this folder belongs to somebody else, so it is neither served nor deleted. */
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

/** `cpSync` would also copy the permissions of the folders, and a read-only one could never be deleted. */
function copyFiles(from: string, to: string) {
  for (const name of readdirSync(from, { recursive: true }) as string[]) {
    if (statSync(join(from, name)).isDirectory()) continue
    mkdirSync(dirname(join(to, name)), { recursive: true })
    copyFileSync(join(from, name), join(to, name))
  }
}
