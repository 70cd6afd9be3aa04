// npm start: installs what is missing, builds and serves. npm run build stops before serving.
import { spawnSync } from 'node:child_process'
import { install } from './install.mjs'

if (process.argv.includes('--build-only')) {
  install()
  const { build } = await import('./build.mjs')
  await build()
} else {
  // The build runs in its own process, so that its memory is freed.
  const { status } = spawnSync(process.execPath, [process.argv[1], '--build-only'], { stdio: 'inherit' })
  if (status !== 0) process.exit(status ?? 1)
  await import('../dist/server/main.mjs')
}
