// npm run dev: serves the app with hot reload on http://localhost:8080, with a demo account that has a month of records.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { install } from './install.mjs'

install()
// This is always development, whatever the machine has set for its server.
process.env.NODE_ENV = 'development'
const { SERVER, bundle } = await import('./build.mjs')
const { createServer } = await import('vite')
const port = Number(process.env.PORT || 8080)

let server
async function restart() {
  try {
    const [file] = await Promise.all(SERVER.map((entry) => bundle(entry, 'dist/dev')))
    server?.kill()
    server = spawn(process.execPath, ['--enable-source-maps', file], {
      stdio: 'inherit',
      // The demo has its own data folder, whatever the machine has set for its server, so that it can't touch real records.
      env: { ...process.env, DATA_DIR: 'data-demo', PORT: String(port + 1), DEMO: '1' },
    })
  } catch {
    // The bundler has printed what is wrong. The next change tries again.
  }
}
await restart()
let waiting
for (const folder of ['server', 'model'])
  watch(folder, { recursive: true }, () => {
    clearTimeout(waiting)
    waiting = setTimeout(restart, 200)
  })

// This script is never part of a build.
const demoPhone = {
  name: 'demo-phone',
  transformIndexHtml: () => [{ tag: 'script', attrs: { type: 'module', src: '/scripts/demoPhone.ts' } }],
}
const vite = await createServer({ plugins: [demoPhone], server: { port, proxy: { '/prod-api': `http://localhost:${port + 1}` } } })
await vite.listen()
vite.printUrls()
for (const signal of ['SIGINT', 'SIGTERM'])
  process.on(signal, () => {
    server?.kill()
    process.exit(0)
  })
