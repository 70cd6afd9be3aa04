import { expect, test, vi } from 'vitest'
import { type DraftKey, drafts } from './drafts'

const kept = new Map<string, string>()
let isFull = false
vi.stubGlobal('localStorage', {
  getItem: (key: string) => kept.get(key) ?? null,
  setItem(key: string, value: string) {
    if (isFull) throw new DOMException('No room', 'QuotaExceededError')
    kept.set(key, value)
  },
  removeItem: (key: string) => kept.delete(key),
})

// There is no database here, as if the phone had no room for it.
test('a draft counts as safe only if its newest text can be found again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const key: DraftKey = 'draft_1_a'
  const keep = (state: string, isClosing?: boolean) => drafts.keep(key, { place: 'memo 0', visit: '', state }, { isClosing })
  expect(await keep('牛奶', true)).toBe(true)
  expect(await keep('牛奶和鸡蛋')).toBe(true)
  isFull = true
  expect(await keep('牛奶、鸡蛋和面包', true)).toBe(false)
  expect([drafts.isSafe(key), await drafts.find(key)]).toMatchObject([false, { state: '牛奶、鸡蛋和面包' }])
})
