import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openTestHouse } from '../testHouse'
import { makeDemoAccount } from './account'

test('if creating the demo account was interrupted, it is created again and can be used', async () => {
  let starts = 0
  const demo = async () => {
    if (!starts++) throw new Error('stopped')
  }
  const t = await openTestHouse({ books: [{ demo }] })
  await expect(makeDemoAccount(t.house)).rejects.toThrow('stopped')
  await makeDemoAccount(t.house)
  await makeDemoAccount(t.house)
  expect(starts).toBe(2)
  const [mail, password] = readFileSync(join(t.house.settings.dataDir, 'demo-account.txt'), 'utf8').split('\n')
  expect(await t.call('loginMail', { mail, password })).toMatchObject({ code: 200 })
  await t.close()
})
