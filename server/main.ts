import { mkdirSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildApp } from './app'
import { makeDemoAccount, serveDemoPhone } from './demo/account'
import { openHouseOrExit } from './house'
import { readSettings } from './settings'
import { forgetOldVersions, takeInVersion } from './versions'

const settings = readSettings()
mkdirSync(join(settings.dataDir, 'profile/upload'), { recursive: true })
const house = openHouseOrExit(settings)
if (process.env.DEMO) await makeDemoAccount(house)
const app = await buildApp(house, takeInVersion(fileURLToPath(new URL('../app', import.meta.url)), settings.dataDir))
if (process.env.DEMO) serveDemoPhone(app, house)
await app.listen({ port: settings.port, host: settings.host })
forgetOldVersions(settings.dataDir)
const { port, address } = app.server.address() as AddressInfo
const at = (host: string) => `${settings.tlsCert ? 'https' : 'http'}://${host}:${port}`
console.log(`Tessaly: ${at('localhost')}`)
if (['0.0.0.0', '::'].includes(address))
  for (const own of Object.values(networkInterfaces()).flat())
    if (own?.family === 'IPv4' && !own.internal) console.log(`From a phone: ${at(own.address)}`)

for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, () => {
    app.close().finally(() => process.exit(0))
  })
