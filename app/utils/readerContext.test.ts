import { expect, test, vi } from 'vitest'
import { createReaderContext, getReaderContext, readingOrder } from './readerContext'

const diaries = [
  { id: 7, time: '2024-05-02 08:00:00' },
  { id: 5, createTime: '2024-05-01 09:00:00' },
  { id: 9 },
  { id: 5, time: '2024-06-01 09:00:00' },
]
test.each([
  ['diary', diaries, 7, { ids: [9, 5, 7], index: 2 }],
  ['memo', diaries, 9, { ids: [7, 5, 9], index: 2 }],
  ['diary', [3, '1', 3, '', 2], '2', { ids: [3, '1', 2], index: 2 }],
  ['memo', [1, 2], 4, { ids: [4, 1, 2], index: 0 }],
  ['memo', [], undefined, { ids: [], index: 0 }],
] as const)('a %s list of %j, at %s', (type, list, current, order) => expect(readingOrder(type, list, current)).toEqual(order))

test("a list is stored for a day, however many others there are, and a full storage doesn't prevent reading", () => {
  const kept: Record<string, string> = {}
  const setItem = vi.fn((key: string, text: string) => void (kept[key] = text))
  const calls = { getItem: (key: string) => kept[key] ?? null, setItem, removeItem: (key: string) => delete kept[key] }
  vi.stubGlobal('localStorage', Object.setPrototypeOf(kept, calls))
  vi.useFakeTimers()

  const first = createReaderContext('memo', [1, 2], 2)
  vi.advanceTimersByTime(86_400_000)
  for (let i = 0; i < 9; i++) createReaderContext('memo', [1], 1)
  expect(getReaderContext(first)).toMatchObject({ ids: [1, 2], index: 1 })
  vi.advanceTimersByTime(1)
  setItem.mockImplementation(() => {
    throw new Error('full')
  })
  expect(getReaderContext(createReaderContext('memo', [1], 1))).toBeUndefined()
  expect(Object.keys(kept)).toHaveLength(9)
})
