import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, test } from 'vitest'
import { openTestHouse } from '../testHouse'

const t = await openTestHouse()
afterAll(() => t.close())

test("the map service returns the name of a place, and a missing reply isn't an error", async () => {
  const { token } = t.account()
  const asked: string[] = []
  const found = (result: object) => JSON.stringify({ result: { location: { lon: 120.2, lat: 30.25 }, ...result }, msg: 'ok', status: '0' })
  const answers = [
    found({ formatted_address: '滨江公园', addressComponent: { province: '浙江省', city: '杭州市', poi: '滨江公园', poi_distance: 12 } }),
    found({ formatted_address: '', addressComponent: { province: '浙江省', city: '杭州市', county_code: '156330108' } }),
    found({ formatted_address: '', addressComponent: {} }),
    '{"msg":"无结果","status":"404"}',
    '<html>',
  ]
  const service = createServer((request, reply) => {
    asked.push(request.url!)
    reply.end(answers[asked.length - 1])
  })
  await new Promise<void>((done) => service.listen(0, '127.0.0.1', done))
  const ask = async () => (await t.call('namePlace', { longitude: '120.2', latitude: '30.25' }, { token })).data
  expect(await ask()).toBe(null)
  Object.assign(t.house.settings, { geocoderUrl: `http://127.0.0.1:${(service.address() as AddressInfo).port}/`, geocoderKey: 'key' })
  expect([await ask(), await ask(), await ask(), await ask(), await ask()]).toEqual(['滨江公园', '浙江省杭州市', '', null, null])
  expect(new URL(asked[0]!, 'http://x').searchParams.get('postStr')).toBe('{"lon":120.2,"lat":30.25,"ver":1}')
  expect((await t.call('namePlace', { longitude: 'a', latitude: '1' }, { token })).code).toBe(500)
  service.close()
})
