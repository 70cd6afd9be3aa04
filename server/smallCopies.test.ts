import { existsSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { pictureSize } from './pictureSize'
import { type TestHouse, keepBytes, openTestHouse } from './testHouse'
import { abandonFiles, removeAbandonedFiles } from './uploads'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const ask = (path: string) => t.app.inject({ url: `/prod-api${path}` })
const noise = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, noise: { type: 'gaussian', mean: 128, sigma: 40 }, background: '#888' } })
/** A phone stores an upright photo like this, lying on its side. */
const photo = () => noise(900, 700).jpeg().withMetadata({ orientation: 6 }).toBuffer()

test('a small place gets a small, upright copy of a photo, which is deleted with the photo', async () => {
  const { id } = t.account()
  const path = await keepBytes(t, id, await photo())
  async function copyOf(side: number) {
    let reply = await ask(`${path}?side=${side}`)
    // On a busy machine, it is only there the next time.
    while (reply.statusCode === 302) reply = await ask(`${path}?side=${side}`)
    return reply
  }
  const copies = await Promise.all([240, 600, 240].map(copyOf))
  expect(copies.map(({ rawPayload }) => pictureSize(rawPayload))).toMatchObject([
    { type: 'webp', width: 240, height: 309 },
    { type: 'webp', width: 600, height: 771 },
    { type: 'webp', width: 240, height: 309 },
  ])
  expect(copies[0]!.headers).toMatchObject({ 'content-type': 'image/webp', 'cache-control': 'public, max-age=31536000, immutable' })

  const folder = join(t.house.settings.dataDir, path.replace('upload', 'small'))
  expect(existsSync(folder)).toBe(true)
  abandonFiles(t.house.store, id)
  await removeAbandonedFiles(t.house)
  expect(existsSync(folder)).toBe(false)
  expect((await ask(`${path}?side=240`)).statusCode).toBe(404)
})

test('without a smaller copy the phone is sent to the original', async () => {
  const { id } = t.account()
  const jpeg = await keepBytes(t, id, await photo())
  const gif = await keepBytes(t, id, Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64'))
  for (const [path, side] of [
    [jpeg, 241],
    [jpeg, '240/../../..'],
    [gif, 240],
  ] as const)
    expect((await ask(`${path}?side=${side}`)).headers.location, `${side}`).toBe(`/prod-api${path}`)

  vi.resetModules()
  vi.doMock('sharp', () => {
    throw new Error('There is no build for this machine.')
  })
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { smallCopy } = await import('./smallCopies')
  expect(await smallCopy(t.house, jpeg, id, 240)).toBeUndefined()
  expect(log).toHaveBeenCalledOnce()
})

test('a copy that takes long is only there the next time', async () => {
  const { id } = t.account()
  const path = await keepBytes(t, id, await photo())
  let finish!: () => void
  vi.resetModules()
  vi.doMock('./pictureLibrary', () => ({ pictureLibrary: () => new Promise((done) => (finish = () => done(sharp))) }))
  const { smallCopy } = await import('./smallCopies')
  expect(await smallCopy(t.house, path, id, 240)).toBeUndefined()
  finish()
  await expect.poll(() => smallCopy(t.house, path, id, 240)).toMatch(/240\.webp$/)
})

test('a photo whose copy would be larger is only converted once', async () => {
  const { id } = t.account()
  const path = await keepBytes(t, id, await noise(240, 240).jpeg({ quality: 10 }).toBuffer())
  const open = vi.fn(sharp)
  vi.resetModules()
  vi.doMock('./pictureLibrary', () => ({ pictureLibrary: async () => open }))
  const { smallCopy } = await import('./smallCopies')
  for (let i = 0; i < 2; i++) expect(await smallCopy(t.house, path, id, 240)).toBeUndefined()
  expect(open).toHaveBeenCalledOnce()
})

test('looking at photos leaves the last gigabyte of the disk free', async () => {
  const { id } = t.account()
  const path = await keepBytes(t, id, await photo())
  let gigabytes = 0.9
  vi.resetModules()
  vi.doMock('./pictureLibrary', () => ({ pictureLibrary: async () => sharp }))
  vi.doMock('node:fs/promises', async (original) => ({
    ...(await original<object>()),
    statfs: async () => ({ bavail: gigabytes * 1024 ** 2, bsize: 1024 }),
  }))
  const { smallCopy } = await import('./smallCopies')
  expect(await smallCopy(t.house, path, id, 240)).toBeUndefined()
  gigabytes = 1.1
  await expect.poll(() => smallCopy(t.house, path, id, 240)).toMatch(/240\.webp$/)
})

test('no other file can be read through the address of a copy', async () => {
  for (const path of ['../../tessaly.db', '..%2f..%2ftessaly.db', '%2e%2e/%2e%2e/tessaly.db', '..%5c..%5ctessaly.db'])
    expect((await ask(`/profile/upload/${path}?side=240`)).payload, path).toMatch(/找不到|Forbidden|请求格式有误/)
})
