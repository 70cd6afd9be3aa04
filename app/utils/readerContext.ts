import { readMoment } from '@model/day'
import type { ReaderContext } from '@/shell/keys'
import { storage } from '@/shell/storage'

/*
 * The list that a record reader steps through: the screen that shows the list writes it down just before it
 * opens the reader, and hands over its key.
 */

type Id = number | string
type Entry = Id | { id?: Id | null; time?: string; createTime?: string; updateTime?: string }

const DAY_MS = 86_400_000

const storedUnder = (key: string) => `record_reader_context_${key}` as const
const isEntry = (entry: Entry) => typeof entry === 'object' && entry !== null

/** Without a time first, then the oldest; equal ones as they came. */
function timeOf(entry: Entry): number {
  const text = isEntry(entry) && (entry.time || entry.createTime || entry.updateTime)
  const time = text ? +readMoment(text) : NaN
  return Number.isNaN(time) ? -Infinity : time
}

/** The ids in the order in which they are read. Diaries read from old to new, memos as their list shows them. */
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

/** Writes down the list; answers the key for the reader's address. */
export function createReaderContext(
  type: ReaderContext['type'],
  list: readonly Entry[] | undefined,
  currentId?: Id | null,
  filters: object = {},
): string {
  // Each visit to a reader leaves a context behind; a look at one removes it when it has expired.
  for (const earlier of storage.keys('record_reader_context_')) getReaderContext(earlier)
  const key = `${Date.now()}_${Math.random().toString(36).slice(2, 8)}`
  updateReaderContext({ key, type, ...readingOrder(type, list ?? [], currentId), filters, createdAt: 0 })
  return key
}

/** The context, unless a day has gone by since it was last used. */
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
    // The phone's storage is full: the reader still shows the record that was asked for.
  }
}

export function removeReaderContext(key: string): undefined {
  if (key) storage.removeSync(storedUnder(key))
}
