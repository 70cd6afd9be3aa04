// npm start: installs what is missing, builds and serves.
import { install } from './install.mjs'

install()
const { build } = await import('./build.mjs')
await build()
await import('../dist/server/main.mjs')
