import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildApp } from './app'
import { makeDemoAccount } from './demo/account'
import { openHouseOrExit } from './house'
import { readSettings } from './settings'

const settings = readSettings()
mkdirSync(join(settings.dataDir, 'profile/upload'), { recursive: true })
const house = openHouseOrExit(settings)
if (process.env.DEMO) await makeDemoAccount(house)
const app = await buildApp(house, fileURLToPath(new URL('../app', import.meta.url)))
await app.listen({ port: settings.port, host: settings.host })
console.log(`Tessaly: ${settings.tlsCert ? 'https' : 'http'}://localhost:${(app.server.address() as { port: number }).port}`)

for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, () => {
    app.close().finally(() => process.exit(0))
  })
