import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { openHouse } from '../server/house'
import { readSettings } from '../server/settings'
import { issueToken } from '../server/account/signIn'
import { sql } from '../server/store'

const DATA_DIR = mkdtempSync(join(tmpdir(), 'tessaly-crash-'))
let server: ChildProcess
afterAll(() => {
  server?.kill('SIGKILL')
  rmSync(DATA_DIR, { recursive: true, force: true })
})

async function start(): Promise<string> {
  server = spawn(process.execPath, ['dist/server/main.mjs'], { env: { ...process.env, DATA_DIR, PORT: '0', HOST: '127.0.0.1' } })
  return new Promise((done) =>
    server.stdout!.on('data', (text) => {
      const port = /localhost:(\d+)/.exec(String(text))?.[1]
      if (port) done(`http://127.0.0.1:${port}/prod-api/modules/link`)
    }),
  )
}

test('a server killed in the middle of writes keeps every confirmed save', async () => {
  const { store } = openHouse(readSettings({ DATA_DIR }))
  const token = issueToken(store, 1, new Date())
  store.close()

  const confirmed: number[] = []
  for (let round = 0; round < 3; round++) {
    const url = await start()
    const headers = { token, 'content-type': 'application/json' }
    const gone = new Promise((done) => server.once('exit', done))
    setTimeout(() => server.kill('SIGKILL'), 400)
    await Promise.all(
      Array.from({ length: 8 }, async (_, writer) => {
        for (let i = 0; ; i++)
          try {
            const reply = await fetch(`${url}/appUpdate`, {
              method: 'POST',
              headers,
              body: JSON.stringify({ url: `${round}-${writer}-${i}` }),
            })
            confirmed.push((await reply.json()).data)
          } catch {
            return
          }
      }),
    )
    await gone
  }
  expect(confirmed.length).toBeGreaterThan(30)

  const after = openHouse(readSettings({ DATA_DIR })).store
  expect(after.checkIntegrity()).toBe('ok')
  const kept = new Set(after.all<{ id: number }>(sql`SELECT "id" FROM "link"`).map(({ id }) => id))
  expect(confirmed.filter((id) => !kept.has(id))).toEqual([])
  after.close()
})
