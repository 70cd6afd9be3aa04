import { mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs'

/*
 * Packages and builds only appear once they are complete. Whoever interrupts an installation or a build leaves nothing that
 * looks finished.
 */

function isRunning(pid) {
  try {
    // Signal 0 only checks whether the process exists.
    return process.kill(pid, 0)
  } catch (error) {
    return error.code === 'EPERM'
  }
}

/** Creates an empty folder to work in. Deletes those that killed processes have left. */
export function draftOf(name) {
  mkdirSync('dist', { recursive: true })
  for (const other of readdirSync('dist')) {
    const pid = /\.unfinished-(\d+)$/.exec(other)?.[1]
    if (pid && !isRunning(+pid)) rmSync(`dist/${other}`, { recursive: true, force: true })
  }
  const draft = `dist/${name}.unfinished-${process.pid}`
  // In a container, a killed process may have had the same number.
  rmSync(draft, { recursive: true, force: true })
  mkdirSync(draft)
  return draft
}

export function putInPlace(draft, place) {
  rmSync(place, { recursive: true, force: true })
  renameSync(draft, place)
}
