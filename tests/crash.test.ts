/*
 * Kills a real server process three times while eight writers save links, then opens its data
 * directory and looks for every id that was confirmed. The token is issued directly in the store,
 * which is closed before the server starts. Later rounds start on the data that the last kill left
 * behind.
 */
import { expect, test } from 'vitest'
import { openHouse } from '../server/openHouse'
import { readSettings } from '../server/settings'
import { issueToken } from '../server/account/signIn'
import { sql } from '../server/store'
import { realServer } from './realServer'

test('a server that is killed while it writes keeps every confirmed save', async () => {
  const server = realServer()
  const settings = readSettings({ DATA_DIR: server.dataDir })
  const { store } = openHouse(settings)
  const token = issueToken(store, 1, new Date())
  store.close()

  const confirmed: number[] = []
  for (let round = 0; round < 3; round++) {
    await server.start()
    const headers = { token, 'content-type': 'application/json' }
    const enough = confirmed.length + 20
    let killed: Promise<unknown> | undefined
    await Promise.all(
      Array.from({ length: 8 }, async (_, writer) => {
        for (let i = 0; ; i++)
          try {
            const body = JSON.stringify({ url: `${round}-${writer}-${i}` })
            const reply = await fetch(`${server.url}/prod-api/modules/link/appUpdate`, { method: 'POST', headers, body })
            confirmed.push((await reply.json()).data)
            // Several writers can get here before the server is gone, but only the first one stops
            // it. The others go on until their requests fail, which ends their loops.
            if (confirmed.length >= enough) killed ??= server.stop('SIGKILL')
          } catch {
            return
          }
      }),
    )
    await killed
  }

  const after = openHouse(settings).store
  expect(after.checkIntegrity()).toBe('ok')
  const kept = new Set(after.all<{ id: number }>(sql`SELECT "id" FROM "link"`).map(({ id }) => id))
  // Only one direction is checked: a row may exist without a confirmation, because the kill can
  // come between writing and replying.
  expect(confirmed.filter((id) => !kept.has(id))).toEqual([])
  after.close()
})
