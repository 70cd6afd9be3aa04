import { mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'

const UNFINISHED = /\.tessaly-unfinished-(\d+)$/

function isRunning(pid: number): boolean {
  try {
    // Signal 0 only checks whether the process exists.
    return pid !== process.pid && process.kill(pid, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/**
 * Creates a folder that only appears once it is complete. Until then, `fill` works in another folder beside it. If a process was
 * killed and has left such a folder, the next call deletes it.
 */
export function makeWhole(target: string, fill: (unfinished: string) => void) {
  const around = dirname(target)
  mkdirSync(around, { recursive: true })
  for (const name of readdirSync(around)) {
    const pid = UNFINISHED.exec(name)?.[1]
    if (pid && !isRunning(+pid)) rmSync(join(around, name), { recursive: true, force: true })
  }
  const unfinished = join(around, `${basename(target)}.tessaly-unfinished-${process.pid}`)
  try {
    mkdirSync(unfinished, { mode: 0o700 })
    fill(unfinished)
    renameSync(unfinished, target)
  } finally {
    rmSync(unfinished, { recursive: true, force: true })
  }
}
