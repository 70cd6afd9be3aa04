import { type Component, type Ref, computed, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import { type Address, HOME, LOCK, SIGN_IN, isScreen, isTab } from '../pages'
import { backHolder } from './backKey'
import { events } from './events'
import { globalData } from './globalData'
import { type Params, type Values, handOver, identifying, linkValues } from './handOver'
import { toast } from './notice'
import { screenFile } from './screenFile'

/*
 * The screen stack. The browser's history is the truth: each of its entries names its place, its screen
 * and the values that identify it, so the back key, a reload and a direct link all lead to the same picture.
 * Whatever else the opener gives, a record above all, lives in memory only.
 * Place 0 lies before the app and only catches the back key of a tab; place 1 is the tab.
 */

interface Entry {
  place: number
  path: string
  params: Params
  /** Tells two visits to the same address apart. */
  key: string
}

type Hook = () => void
export interface LiveScreen extends Entry {
  component: Component
  /** All that the opener gave, as texts; after a reload or the forward key, the entry's `params`. */
  query: Params
  /** The same with its types; gone after a reload or the forward key. */
  handed?: Values
  saves: Set<Hook>
  shows: Set<Hook>
  hides: Set<Hook>
  /** Reads its records anew, also while it is covered. */
  loads: Set<() => Promise<unknown>>
  /** What is typed here and would be lost says so; whoever leaves is asked first. */
  /** Each may name what would be lost; otherwise it is what was typed. */
  unsaved: Set<() => boolean | string>
  /** A save is under way with which the screen ends. */
  isSaving: Ref<boolean>
  /** Its work is done, and it is about to go: it takes no more input. */
  isOver: Ref<boolean>
  /** What the opener wants to hear from this screen. */
  listeners: Record<string, (data: never) => void>
  visible: boolean
}

const TAB = 1

/** The screens above the tabs, the newest last. */
export const stack = shallowRef<LiveScreen[]>([])
/** Tabs stay as they are once they have been shown, until another account is signed in. */
export const openTabs = shallowReactive(new Map<string, LiveScreen>())
export const currentTab = ref(HOME)
/** The phone has shown the last step by itself, as an iPhone does after a swipe from the edge. */
export const isShownByPhone = ref(false)
export const topScreen = computed(() => stack.value.at(-1) ?? openTabs.get(currentTab.value))

let here = TAB
let visits = 0

const live = (entry: Entry, component: Component, given?: Partial<LiveScreen>): LiveScreen => ({
  ...entry,
  component,
  query: entry.params,
  listeners: {},
  ...given,
  saves: new Set(),
  shows: new Set(),
  hides: new Set(),
  loads: new Set(),
  unsaved: new Set(),
  isSaving: ref(false),
  isOver: ref(false),
  visible: false,
})

const entryFor = (place: number, path: string, params: Params): Entry => ({
  place,
  path,
  params: identifying(params),
  key: `${Date.now().toString(36)}-${++visits}`,
})

function addressOf({ path, params }: Entry): string {
  const query = new URLSearchParams(params).toString()
  return query ? `${path}?${query}` : path
}

/** "../login/login" is read from the folder of the screen that asks. */
type Target = Address | Relative<Address>
type Relative<A> = A extends `/pages/${infer Rest}` ? `../${Rest}` : never
function absolute(path: Target) {
  return new URL(path, `http://app${path.startsWith('.') ? (topScreen.value?.path ?? HOME) : '/'}`).pathname as Address
}

// Navigations run one after the other: the browser goes back in its own time.
let last: Promise<unknown> = Promise.resolve()
function inTurn<T>(step: () => T | Promise<T>): Promise<T> {
  const next = last.then(step, step)
  last = next.catch(() => {})
  return next
}

let arrived: (() => void) | undefined
/** Moves within the browser's history, and waits until it is there. */
function travel(places: number): Promise<void> {
  if (!places) return Promise.resolve()
  return new Promise((done) => {
    const late = setTimeout(() => arrived?.(), 500)
    arrived = () => {
      clearTimeout(late)
      arrived = undefined
      done()
    }
    history.go(places)
  })
}

/** Stands in for a screen whose file can't be had: where the history has led there already, something has to stand. */
let standIn: Component
const fileOrStandIn = (path: string) => screenFile(path).catch(() => standIn)

async function showTab(path: string) {
  // Its key outlasts a reload, like the keys of the screens above it.
  if (!openTabs.has(path)) openTabs.set(path, live({ ...entryFor(TAB, path, {}), key: path }, await fileOrStandIn(path)))
  currentTab.value = path
}

// While the profile or the sign-in covers them. What was typed and chosen there is the last account's.
events.on('accountChanged', () => stack.value.length && openTabs.clear())

/** Shows the screen of a history entry, and closes all that lay above it. */
async function settle(entry: Entry, given?: Partial<LiveScreen>) {
  const below = stack.value.filter((screen) => screen.place < entry.place)
  if (entry.place === TAB && isTab(entry.path)) await showTab(entry.path)
  else {
    const open = stack.value.find((screen) => screen.key === entry.key) ?? live(entry, await fileOrStandIn(entry.path), given)
    below.push(open)
  }
  here = entry.place
  stack.value = below
}

let triedToLeave = 0
async function onHistory(entry: Entry | null) {
  if (!entry) return
  // What was just left by the back key may be opened again at once.
  opening = undefined
  if (globalData.isLocked) return travel(here - entry.place)
  const holder = backHolder(topScreen.value?.key)
  if (holder && entry.place < here) {
    await travel(here - entry.place)
    holder.close()
  } else if (entry.place < TAB) {
    if (Date.now() - triedToLeave < 2000) return void history.back()
    triedToLeave = Date.now()
    toast('再按一次退出应用')
    await travel(1)
    await settle(history.state)
  } else await settle(entry)
}

/** The screen to which the user is about to return reads what was just written, so that it slides in as it stands now. */
let refreshed: Promise<unknown> | undefined
export function refreshBelow() {
  const below = stack.value.at(-2) ?? openTabs.get(currentTab.value)
  refreshed = Promise.all([...(below?.loads ?? [])].map((load) => load()))
}
const REFRESH_MS = 400

let closing: { key?: string; done: Promise<void> } | undefined
/** A second tap while the screen is being opened is the same tap. */
let opening: { what: string; at: number; done: Promise<void> } | undefined

export const router = {
  /** Opens a screen above the current one. Rejects for an unknown address and for a tab. */
  open(path: Target, values: object = {}, listeners: LiveScreen['listeners'] = {}): Promise<void> {
    const address = absolute(path)
    if (!isScreen(address) || isTab(address)) return Promise.reject(new Error(`no screen to open: ${path}`))
    const given = handOver(values)
    const what = `${here} ${address} ${JSON.stringify(given.query)}`
    if (opening?.what === what && Date.now() - opening.at < 800) return opening.done
    const done = inTurn(async () => {
      const component = await screenFile(address)
      const entry = entryFor(here + 1, address, given.query)
      history.pushState(entry, '', addressOf(entry))
      here = entry.place
      stack.value = [...stack.value, live(entry, component, { ...given, listeners })]
    })
    opening = { what, at: Date.now(), done }
    return done
  },

  /** Puts a screen in place of the current one. */
  async replace(path: Target, values: object = {}): Promise<void> {
    const address = absolute(path)
    if (isTab(address)) return router.switchTab(address)
    if (!isScreen(address)) throw new Error(`no screen to open: ${path}`)
    return inTurn(async () => {
      const component = await screenFile(address)
      const given = handOver(values)
      const entry = entryFor(here, address, given.query)
      history.replaceState(entry, '', addressOf(entry))
      stack.value = [...stack.value.filter((screen) => screen.place < here), live(entry, component, given)]
    })
  },

  /** Adds to the values that identify a visit's screen, unless another lies above it: a reload finds them. */
  note(visit: string, values: object) {
    const entry = history.state as Entry
    if (entry.key !== visit) return
    const noted = { ...entry, params: { ...entry.params, ...identifying(values) } }
    history.replaceState(noted, '', addressOf(noted))
  },

  /** Closes every screen and shows the tab. */
  switchTab(path: Target): Promise<void> {
    const address = absolute(path)
    if (!isTab(address)) return Promise.reject(new Error(`no tab: ${path}`))
    return inTurn(async () => {
      await travel(TAB - here)
      history.replaceState(entryFor(TAB, address, {}), '', address)
      await settle(history.state)
    })
  },

  /** Closes every screen and opens this one. */
  async relaunch(path: Target, values: object = {}): Promise<void> {
    const address = absolute(path)
    await router.switchTab(isTab(address) ? address : HOME)
    if (!isTab(address)) await router.open(address, values)
  },

  /** A second tap while the screen is being closed is the same tap. */
  back(screens = 1): Promise<void> {
    const key = topScreen.value?.key
    if (closing && closing.key === key) return closing.done
    const done = inTurn(async () => {
      if (here <= TAB) return
      if (refreshed) await Promise.race([refreshed, new Promise((done) => setTimeout(done, REFRESH_MS))])
      refreshed = undefined
      await travel(-Math.min(screens, here - TAB))
      await settle(history.state)
    }).finally(() => (closing = opening = undefined))
    closing = { key, done }
    return done
  },

  /** What the back key does, for buttons that lead back: the topmost layer closes first, and a form may ask. */
  async leave(): Promise<void> {
    const holder = backHolder(topScreen.value?.key)
    await (holder ? holder.close() : router.back())
  },

  /** Addresses of the open screens, the tab first; while the app is locked, the lock is on top. */
  routes: () => [currentTab.value, ...stack.value.map((screen) => screen.path), ...(globalData.isLocked ? [LOCK] : [])],
}

let askingToSignIn: Promise<void> | undefined
/** Opens the sign-in screen, unless it is open or about to be: several requests may find the sign-in expired at once. */
export async function askToSignIn(how: 'open' | 'replace' = 'open') {
  if (topScreen.value?.path === SIGN_IN) return
  askingToSignIn ??= router[how](SIGN_IN).finally(() => (askingToSignIn = undefined))
  await askingToSignIn
}

/** Shows the screen that the address names; a direct link gets the home grid below it. */
export async function startRouter(missingScreen: Component) {
  standIn = missingScreen
  addEventListener('popstate', ({ state, hasUAVisualTransition }) => {
    if (arrived) return arrived()
    void inTurn(() => {
      isShownByPhone.value = hasUAVisualTransition
      return onHistory(state).finally(() => nextTick(() => (isShownByPhone.value = false)))
    })
  })
  const entry = history.state as Entry | null
  if (entry?.place && isScreen(entry.path)) {
    if (entry.place > TAB) await showTab(HOME)
    return settle(entry)
  }
  const given = handOver(linkValues(location.search))
  const path = location.pathname.replace(/\/$/, '')
  const tab = entryFor(TAB, isTab(path) ? path : HOME, {})
  // All of it before the first screen is fetched: a reload in between must lead to the same place.
  history.replaceState(entryFor(0, HOME, {}), '', '/')
  history.pushState(tab, '', tab.path === HOME ? '/' : tab.path)
  if (!isScreen(path) || isTab(path)) return settle(tab)
  const asked = entryFor(TAB + 1, path, given.query)
  history.pushState(asked, '', addressOf(asked))
  await showTab(HOME)
  return settle(asked, given)
}
