// npm start: installs what is missing, builds and serves. npm run build ends before it serves.
import { install } from './install.mjs'

install()
const { build } = await import('./build.mjs')
await build()
if (!process.argv.includes('--build-only')) await import('../dist/server/main.mjs')
