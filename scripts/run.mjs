// Runs a TypeScript program of the server or of the scripts: node scripts/run.mjs FILE [ARGUMENTS]
import { spawn } from 'node:child_process'
import { install } from './install.mjs'

install()
const { build, programOf } = await import('./build.mjs')
const [file, ...args] = process.argv.slice(2)
if (file.endsWith('bench.ts')) {
  // The benchmark measures what users get, so it needs a build.
  await build()
  process.env.CHROMIUM = (await import('./chromium.mjs')).findChromium()
}
const child = spawn(process.execPath, ['--enable-source-maps', await programOf(file), ...args], { stdio: 'inherit' })
child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)))
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
