// npm run dev: serves with hot reload on http://localhost:8080, with a demo account that has a month of records.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { install } from './install.mjs'

install()
// Whatever the machine sets for its server: here the app is written.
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
      // A folder of its own, whatever the machine sets for its server: the demo account stays out of the real records.
      env: { ...process.env, DATA_DIR: 'data-demo', PORT: String(port + 1), DEMO: '1' },
    })
  } catch {
    // The bundler has said what is wrong; the next change tries again.
  }
}
await restart()
let waiting
for (const folder of ['server', 'model'])
  watch(folder, { recursive: true }, () => {
    clearTimeout(waiting)
    waiting = setTimeout(restart, 200)
  })

// The build knows nothing of this script.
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
