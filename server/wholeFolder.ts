import { mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'

const UNFINISHED = /\.tessaly-unfinished-(\d+)$/

function isRunning(pid: number): boolean {
  try {
    // Signal 0 only asks.
    return pid !== process.pid && process.kill(pid, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/**
 * Makes a folder that appears only when it is whole: `fill` gets one beside it to work in. What a killed process
 * has left of its own is removed by the next that makes one there.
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
