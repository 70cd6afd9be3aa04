import { copyFileSync, existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs'
import { dirname, join } from 'node:path'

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

/** Takes in the app as it was last built. */
export function takeInVersion(built: string, dataDir: string): Versions {
  const folder = join(dataDir, 'app')
  const nameFile = join(built, '.version')
  if (!existsSync(nameFile)) return { newest: built, earlier: [] }
  const newest = join(folder, readFileSync(nameFile, 'utf8'))
  const earlier = versionsIn(folder).filter((version) => version !== newest)
  try {
    if (!existsSync(newest)) copyWhole(built, newest)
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

function versionsIn(folder: string): string[] {
  if (!existsSync(folder)) return []
  const startOf = (version: string) => statSync(version).mtimeMs
  return readdirSync(folder)
    .map((name) => join(folder, name))
    .sort((a, b) => startOf(b) - startOf(a))
}

/** Not cpSync: that takes along the modes of folders, and a read-only one could never be removed. */
function copyWhole(from: string, to: string) {
  const draft = `${to}.unfinished-${process.pid}`
  try {
    for (const name of readdirSync(from, { recursive: true }) as string[]) {
      if (statSync(join(from, name)).isDirectory()) continue
      mkdirSync(dirname(join(draft, name)), { recursive: true })
      copyFileSync(join(from, name), join(draft, name))
    }
    renameSync(draft, to)
  } catch (error) {
    rmSync(draft, { recursive: true, force: true })
    throw error
  }
}
