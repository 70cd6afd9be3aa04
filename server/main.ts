import type { AddressInfo } from 'node:net'
import { networkInterfaces } from 'node:os'
import { fileURLToPath } from 'node:url'
import { buildApp } from './app'
import { openDataFolder } from './dataFolder'
import { makeDemoAccount, serveDemoPhone } from './demo/account'
import { openHouse } from './house'
import { listen, outliveLog, stopOnSignal } from './running'
import { readSettings } from './settings'
import { orExit } from './setupFault'
import { forgetDrafts, removeUnnamedPicturesDaily } from './uploads'
import { forgetOldVersions, takeInVersion } from './appVersions'

outliveLog()
await orExit(async () => {
  const settings = readSettings()
  openDataFolder(settings)
  const house = openHouse(settings)
  if (process.env.DEMO) await makeDemoAccount(house)
  const app = await buildApp(house, takeInVersion(fileURLToPath(new URL('../app', import.meta.url)), settings.dataDir))
  if (process.env.DEMO) serveDemoPhone(app, house)
  await listen(app, settings)
  stopOnSignal(app)
  forgetOldVersions(settings.dataDir)
  forgetDrafts(settings)
  removeUnnamedPicturesDaily(house)

  const { port, address } = app.server.address() as AddressInfo
  const at = (host: string) => `${settings.tlsCert ? 'https' : 'http'}://${host}:${port}`
  console.log(`Tessaly: ${at('localhost')}`)
  if (['0.0.0.0', '::'].includes(address))
    for (const own of Object.values(networkInterfaces()).flat())
      if (own?.family === 'IPv4' && !own.internal) console.log(`From a phone: ${at(own.address)}`)
})
