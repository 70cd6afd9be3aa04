import { test } from 'vitest'
import { issueToken } from '../server/account/signIn'
import { createAccount } from '../server/account/account'
import { openHouse } from '../server/house'
import { readSettings } from '../server/settings'
import { screen } from './journey'
import { killablePhone } from './killablePhone'
import { button } from './reading'
import { realServer } from './realServer'

test('without a connection the app starts, its phone books work, and the others load once there is one', async () => {
  const server = realServer()
  const house = openHouse(readSettings({ DATA_DIR: server.dataDir }))
  const id = createAccount({ house, store: house.store, user: 0, now: new Date() }, '小明')
  const token = issueToken(house.store, id, new Date())
  house.store.close()
  await server.start()

  const phone = killablePhone(server, { id, token }, { serviceWorkers: 'allow' })
  let page = await phone.start()
  await page.goto('/')
  await button(page, '日记').waitFor()
  await page.waitForFunction(() => navigator.serviceWorker.controller, undefined, { timeout: 60_000 })
  await phone.kill()
  await server.stop()

  page = await phone.start()
  await page.goto('/')
  await button(page, '生长曲线').tap()
  const growth = screen(page, 'growth/indexGrowth')
  await growth.waitFor()
  await page.goBack()

  await page.goto('/pages/website/listWebsite')
  const links = screen(page, 'website/listWebsite')
  await links.getByText('网络请求失败').waitFor()
  await server.start()
  await links.getByText('加载失败').waitFor({ state: 'detached' })
}, 180_000)
