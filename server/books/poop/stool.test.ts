import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('visits are listed newest first, by day and by month, with those without a time last', async () => {
  const { token } = t.account()
  for (const time of ['2024-02-29 23:59', '', '2024-03-01 00:00', '2024-02-01 07:30']) await t.call('updateStool', { time }, { token })
  const times = async (asked = {}) => (await t.call('listStool', asked, { token })).data.map(({ time }: { time: string }) => time)
  expect(await times()).toEqual(['2024-03-01 00:00', '2024-02-29 23:59', '2024-02-01 07:30', ''])
  expect(await times({ queryMonth: '2024-02' })).toEqual(['2024-02-29 23:59', '2024-02-01 07:30'])
  expect(await times({ time: '2024-02-29' })).toEqual(['2024-02-29 23:59'])
})

test.each([{ shape: 'https://example.com/1.png' }, { color: 'url(a)' }, { duration: -1 }, { duration: 1.5 }])(
  '%j is refused',
  async (sent) => {
    expect((await t.call('updateStool', sent, t.account())).code).toBe(500)
  },
)
