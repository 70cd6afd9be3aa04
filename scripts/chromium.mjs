import { execFileSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

// The version without a window needs a third of the processor time.
const NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

function onPath() {
  for (const name of NAMES)
    for (const folder of (process.env.PATH ?? '').split(delimiter))
      try {
        accessSync(join(folder, name), constants.X_OK)
        return join(folder, name)
      } catch {
        // Try the next one.
      }
}

/**
 * Finds a browser for the journeys and the benchmark: the one in the settings or on the PATH, or else the system's package, if it
 * can be installed.
 */
export function findChromium() {
  const found = process.env.CHROMIUM || onPath()
  if (found) return found
  if (process.getuid?.() === 0)
    try {
      console.log('Installing Chromium …')
      execFileSync('apt-get', ['update', '-qq'], { stdio: 'ignore' })
      execFileSync('apt-get', ['install', '-y', '-qq', 'chromium-headless-shell', 'fonts-noto-cjk', 'fonts-noto-color-emoji'], {
        stdio: 'ignore',
      })
    } catch {
      // The error is reported below.
    }
  const installed = onPath()
  if (installed) return installed
  throw new Error('No browser was found. Install the package "chromium", or set CHROMIUM to the path of a browser.')
}
