import type { AddressInfo } from 'node:net'
import { networkInterfaces } from 'node:os'
import { fileURLToPath } from 'node:url'
import { setFlagsFromString } from 'node:v8'
import { buildApp } from './app'
import { openDataFolder } from './dataFolder'
import { makeDemoAccount, serveDemoPhone } from './demo/account'
import { openHouse } from './openHouse'
import { listen, outliveLog, stopOnSignal } from './running'
import { readSettings } from './settings'
import { orExit } from './setupFault'
import { removeTemporaryFiles, removeUnnamedPicturesDaily } from './uploads'
import { forgetOldVersions, takeInVersion } from './appVersions'

// By default, Node lets garbage grow to several times the memory in use, which means gigabytes once somebody reads very long lists.
setFlagsFromString('--heap-growing-percent=25')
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
  removeTemporaryFiles(settings)
  removeUnnamedPicturesDaily(house)
  // `npm run dev` serves the app at another address, and prints that one.
  if (!process.env.DEMO) printAddresses(app.server.address() as AddressInfo, settings.tlsCert ? 'https' : 'http')
})

function printAddresses({ address, port }: AddressInfo, protocol: string) {
  console.log(`Tessaly: ${protocol}://localhost:${port}`)
  if (!['0.0.0.0', '::'].includes(address)) return
  const own = Object.values(networkInterfaces()).flat()
  for (const found of own)
    if (found?.family === 'IPv4' && !found.internal) console.log(`From a phone: ${protocol}://${found.address}:${port}`)
}
