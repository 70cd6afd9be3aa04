import { readMoment } from '@model/day'
import type { ReaderContext } from '@/shell/keys'
import { storage } from '@/shell/storage'

/*
 * The list that the user pages through in a record reader. The screen with the list stores it just before it opens the reader,
 * and passes its key.
 */

type Id = number | string
type Entry = Id | { id?: Id | null; time?: string; createTime?: string; updateTime?: string }

const DAY_MS = 86_400_000

const storedUnder = (key: string) => `record_reader_context_${key}` as const
const isEntry = (entry: Entry) => typeof entry === 'object' && entry !== null

/** Entries without a time come first, then the oldest. Equal ones keep their order. */
function timeOf(entry: Entry): number {
  const text = isEntry(entry) && (entry.time || entry.createTime || entry.updateTime)
  const time = text ? +readMoment(text) : NaN
  return Number.isNaN(time) ? -Infinity : time
}

/** The ids in reading order. Diaries are read from the oldest to the newest, and memos in the order of their list. */
export function readingOrder(
  type: ReaderContext['type'],
  list: readonly Entry[],
  currentId?: Id | null,
): Pick<ReaderContext, 'ids' | 'index'> {
  const entries =
    type === 'diary' && list.some(isEntry)
      ? list
          .map((entry) => ({ entry, time: timeOf(entry) }))
          .sort((a, b) => (a.time === b.time ? 0 : a.time - b.time))
          .map(({ entry }) => entry)
      : list
  const byText = new Map<string, Id>()
  for (const entry of entries) {
    const id = isEntry(entry) ? (entry as { id?: Id | null }).id : (entry as Id)
    if (id !== undefined && id !== null && id !== '' && !byText.has(String(id))) byText.set(String(id), id)
  }
  const ids = [...byText.values()]
  const index = [...byText.keys()].indexOf(String(currentId))
  if (index >= 0 || currentId === undefined || currentId === null || currentId === '') return { ids, index: Math.max(0, index) }
  return { ids: [currentId, ...ids], index: 0 }
}

/** Stores the list. Returns the key for the reader's address. */
export function createReaderContext(
  type: ReaderContext['type'],
  list: readonly Entry[] | undefined,
  currentId?: Id | null,
  filters: object = {},
): string {
  // Each visit to a reader leaves a list behind. Reading an expired one deletes it.
  for (const earlier of storage.keys('record_reader_context_')) getReaderContext(earlier)
  const key = `${Date.now()}_${Math.random().toString(36).slice(2, 8)}`
  updateReaderContext({ key, type, ...readingOrder(type, list ?? [], currentId), filters, createdAt: 0 })
  return key
}

/** The stored list. Undefined if it hasn't been used for a day. */
export function getReaderContext(key: string | undefined): ReaderContext | undefined {
  const context = key ? storage.getSync(storedUnder(key)) : undefined
  if (!Array.isArray(context?.ids)) return
  if (context.createdAt && Date.now() - context.createdAt > DAY_MS) return removeReaderContext(key!)
  return context
}

export function updateReaderContext(context: ReaderContext) {
  try {
    if (context.key) storage.setSync(storedUnder(context.key), { ...context, createdAt: Date.now() })
  } catch {
    // The phone's storage is full. The reader can still show the record that was opened.
  }
}

export function removeReaderContext(key: string): undefined {
  if (key) storage.removeSync(storedUnder(key))
}
