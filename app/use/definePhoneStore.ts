import { computed, ref, shallowReactive } from 'vue'
import { adviseHomeScreen } from '@/shell/homeScreen'
import { toast } from '@/shell/notice'
import { phoneStore } from '@/shell/phoneStore'
import { storage } from '@/shell/storage'
import { useScreen } from './useScreen'
import type { PageState } from './useUserPage'

/** The stored text of each key that was read, shared by all screens. Undefined if nothing is stored. */
const texts = shallowReactive(new Map<string, unknown>())
const asked = new Set<string>()
async function read(key: string) {
  asked.add(key)
  texts.set(key, await phoneStore.read(key))
}

/** The keys that were read and that this write has changed. A screen may have read only some of the texts that are stored together. */
const readOf = (key: string) => [...asked].filter((one) => one === key || (key.endsWith('*') && one.startsWith(key)))

const otherTabs = new BroadcastChannel('tessaly-books')
otherTabs.addEventListener('message', ({ data: key }) => readOf(key).forEach((one) => read(one).catch(console.error)))

interface Options<T> {
  /** Whether each account has its own value. Otherwise all users of the phone share one. */
  perAccount?: boolean
  /** For values that nobody would miss next month, such as a running timer or a setting. */
  passing?: boolean
  /** Whether a stored value can be shown. By default it has to be of the same type as `empty`. */
  isSound?: (value: NonNullable<T>) => boolean
}

/** Returns undefined for a text that can't be read. Ten years of records take a while to parse, so the last text isn't parsed twice. */
function parser<T>(isSound: (value: T) => boolean) {
  let last: { text: unknown; value?: T } | undefined
  return (text: unknown) => {
    if (last && last.text === text) return last.value
    last = { text }
    try {
      const value = JSON.parse(text as string)
      if (isSound(value)) last.value = value
    } catch {
      // `last` has no value then.
    }
    return last.value
  }
}

/**
 * For a list of many years. Checking each row in full would take longer than reading them all, so a screen checks the rows that
 * it shows.
 */
export const areRows = (value: unknown) => Array.isArray(value) && value.every((row) => typeof row?.id === 'string')

const sortOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value)

/**
 * A value that is stored only on the phone, as JSON text under its key. The book declares it once, and every screen and tab that
 * uses it sees the same:
 *
 *   export const useGoals = definePhoneStore<Goal[]>('goals', [])
 *
 *   const goals = useGoals()                  // goals.data; a page for `<Screen :page="goals">`
 *   if (await goals.change((list) => [...list, goal])) toastDone('保存成功')
 *
 * A screen that adds to a long list and doesn't show it leaves it unread: `useGoals.change(…)`.
 *
 * `data` is `empty` until it is read (a form awaits `goals.reload()` before it copies from it), and changes only when a write is
 * on the disk. A write that fails shows "保存失败" and returns false. Text that can't be read counts as `empty`, and is moved to
 * "<key>:unreadable:…" by the next write. All screens share one value: make a new one, never alter it.
 */
export function definePhoneStore<T>(name: string, empty: T, { perAccount, passing, isSound }: Options<T> = {}) {
  const keyNow = () => (perAccount ? `${name}:${storage.getSync('user')?.id ?? 'guest'}` : name)

  const parse = parser<T>((value) => {
    if (value === null) return empty === null
    return isSound ? isSound(value!) : empty === null || sortOf(value) === sortOf(empty)
  })
  const valueOf = (text: unknown) => parse(text) ?? (JSON.parse(JSON.stringify(empty)) as T)

  return kept(keyNow, valueOf, (value, key, stored, table) => put(table, key, stored, value, parse), passing)
}

/**
 * Values that must fit together, each stored as JSON text under its own key, which is `start` and its name. A change writes all
 * of them or none. Otherwise it works like `definePhoneStore`, and a value that is missing or can't be read is left out. A screen that
 * shows only some of them names those, and doesn't wait for the others: `useShelf('games')`.
 */
export function definePhoneStores<T extends object>(start: string, isSound: (name: string, value: unknown) => boolean) {
  const parsers = new Map<string, (text: unknown) => unknown>()
  function parserOf(name: string) {
    if (!parsers.has(name))
      parsers.set(
        name,
        parser((value) => isSound(name, value)),
      )
    return parsers.get(name)!
  }
  /** Each value is parsed when it is first used, so that a screen doesn't wait for lists that it doesn't show. */
  function valueOf(stored: unknown) {
    const later = Object.keys(stored ?? {}).map((name) => {
      return [name, { enumerable: true, get: () => parserOf(name)(Reflect.get(stored as object, name)) }]
    })
    return Object.defineProperties({}, Object.fromEntries(later)) as Partial<T>
  }

  return kept<Partial<T>, keyof T & string>(
    () => `${start}*`,
    valueOf,
    (values, _, stored, table) => {
      const [before, after] = [stored, values ?? {}] as [Record<string, unknown>, Record<string, unknown>]
      const names = Object.keys({ ...before, ...after }).filter((name) => !name.includes(':unreadable:'))
      return Object.fromEntries(names.map((name) => [name, put(table, start + name, before[name], after[name], parserOf(name))]))
    },
  )
}

/** Returns the text that is now stored under the key. */
function put(table: IDBObjectStore, key: string, stored: unknown, value: unknown, parse: (text: unknown) => unknown) {
  const before = stored === undefined ? undefined : parse(stored)
  if (before !== undefined && before === value) return stored
  if (stored !== undefined && before === undefined) table.add(stored, `${key}:unreadable:${Date.now()}-${Math.random()}`)
  const text = JSON.stringify(value) as string | undefined
  if (text === undefined) table.delete(key)
  else if (parse(text) === undefined) throw new Error(`"${key}" couldn't be read back`)
  else table.put(text, key)
  return text
}

function kept<T, N extends string = never>(
  keyNow: () => string,
  valueOf: (stored: unknown) => T,
  write: (value: T | undefined, key: string, stored: unknown, table: IDBObjectStore) => unknown,
  passing?: boolean,
) {
  /** `next` gets the stored value and returns the new one. Undefined removes the key. */
  async function change(next: (value: T) => T | undefined): Promise<boolean> {
    const key = keyNow()
    try {
      const written = await phoneStore.write(key, (stored, table) => write(next(valueOf(stored)), key, stored, table))
      // Keys that no screen has read aren't tracked.
      for (const one of readOf(key)) texts.set(one, written)
      otherTabs.postMessage(key)
      return true
    } catch (error) {
      console.error('存储失败', error)
      toast('保存失败')
      return false
    }
  }

  function usePhoneStore(...names: N[]) {
    const keyHere = () => keyNow() + names.join()
    const key = ref(keyHere())
    const hasFailed = ref(false)
    let reading = ''
    async function reload() {
      reading = key.value = keyHere()
      hasFailed.value = false
      await read(key.value).catch(() => (hasFailed.value = true))
      reading = ''
    }
    /** The value is read once, and other tabs report their changes. The first time that the screen is shown, that read is still running. */
    function refresh() {
      const now = keyHere()
      if (reading !== now && !texts.has(now)) return reload()
      key.value = now
    }
    void refresh()
    const { onShow } = useScreen()
    onShow(refresh)
    if (!passing) onShow(adviseHomeScreen)

    // The value is only made anew if the text has changed.
    const text = computed(() => texts.get(key.value))
    return {
      data: computed(() => valueOf(text.value)),
      state: computed<PageState>(() => (texts.has(key.value) ? 'ready' : hasFailed.value ? 'failed' : 'loading')),
      message: ref('无法读取本机数据'),
      reload,
      retry: reload,
      change,
      set: (value: T) => change(() => value),
      clear: () => change(() => undefined),
    }
  }
  return Object.assign(usePhoneStore, { change })
}
