import { beforeEach, expect, test, vi } from 'vitest'

vi.mock('@/shell/system', () => ({ system: { platform: 'ios' } }))
const page: Pick<Window, 'tessalyPlugins'> = {}
vi.stubGlobal('window', page)
for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {})

const { system } = (await import('@/shell/system')) as unknown as { system: { platform: string } }
const { widgetFeed } = await import('./widgetFeed')

const user = { id: 7, accessToken: 'abc' }

const calls = vi.fn()
beforeEach(() => {
  calls.mockClear()
  system.platform = 'ios'
  page.tessalyPlugins = {
    TimelineWidget: Object.fromEntries(['updateAuth', 'reload', 'syncData'].map((name) => [name, (data: object) => calls(name, data)])),
  }
})

test('on iPhone and Mac, a feed sends its complete snapshot with the account', () => {
  const build = (n: number, _user?: typeof user) => ({ n })
  const named = widgetFeed('A', 'syncData', build, { userOf: (_n, user?) => user, plainId: true })
  const keeping = widgetFeed('B', 'syncData', build)
  named.sync(1)
  named.sync(2, user)
  keeping.sync(3)
  keeping.updateAuth(user)
  keeping.sync(4)
  widgetFeed('C', 'syncNothing', build).sync(5)
  for (const platform of ['android', 'browser']) {
    system.platform = platform
    named.sync(6, user)
    named.reload()
  }
  expect(calls.mock.calls).toEqual([
    ['syncData', { data: '{"n":2}', token: 'abc', userId: 7 }],
    ['syncData', { data: '{"n":3}', token: '', userId: '' }],
    ['updateAuth', { token: 'abc', userId: '7' }],
    ['syncData', { data: '{"n":4}', token: 'abc', userId: '7' }],
  ])
})

test("on Android, the same call refreshes the widget, and an error doesn't affect the app", () => {
  const refreshData = vi.fn(() => {
    throw new Error('gone')
  })
  page.tessalyPlugins!.Drink = { refreshData }
  const feed = widgetFeed('A', 'syncData', () => ({}), { android: 'Drink' })
  feed.sync()
  expect(refreshData).not.toHaveBeenCalled()
  system.platform = 'android'
  feed.sync()
  expect([refreshData.mock.calls, calls.mock.calls.length]).toEqual([[[]], 1])
})

test('after a sign-out, no feed sends the token of the last user', () => {
  const feed = widgetFeed('A', 'syncData', () => ({}))
  feed.updateAuth(user)
  feed.updateAuth(undefined)
  feed.sync()
  expect(calls).toHaveBeenLastCalledWith('syncData', { data: '{}', token: '', userId: '' })
})
