import { type Component, type Ref, computed, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import { type Address, HOME, LOCK, SIGN_IN, isScreen, isTab } from '../pages'
import { backHolder } from './backKey'
import { events } from './events'
import { globalData } from './globalData'
import { type Params, type Values, handOver, identifying, linkValues } from './handOver'
import { toast } from './notice'
import { screenFile } from './screenFile'
import { visitNote } from './visitNotes'

/*
 * The stack of open screens. It always follows the browser's history. Each history entry holds its place, its screen and the
 * values that identify it, so that the back key, a reload and a direct link all lead to the same result. Everything else that the
 * opener passes, such as a record, is only kept in memory. Place 0 is below the app and only catches the back key on a tab. Place
 * 1 is the tab.
 */

interface Entry {
  place: number
  path: string
  params: Params
  /** Differs between two visits to the same address. */
  key: string
}

type Hook = () => void
export interface LiveScreen extends Entry {
  component: Component
  /** Everything that the opener has passed, as texts. After a reload or the forward key these are only the entry's `params`. */
  query: Params
  /** The same values with their types. Undefined after a reload or the forward key. */
  handed?: Values
  saves: Set<Hook>
  shows: Set<Hook>
  hides: Set<Hook>
  /** Functions that reload the screen's records, even while it is covered. */
  loads: Set<() => Promise<unknown>>
  /**
   * Functions that return whether something typed here would be lost. The user is then asked before leaving. They may also return
   * a text that names what would be lost.
   */
  unsaved: Set<() => boolean | string>
  /** Whether a save is running after which the screen closes. */
  isSaving: Ref<boolean>
  /** Whether the screen is done and about to close. It then takes no more input. */
  isOver: Ref<boolean>
  /** The events of this screen that the opener listens to. */
  listeners: Record<string, (data: never) => void>
  visible: boolean
}

const TAB = 1

/** The screens above the tabs, the newest last. */
export const stack = shallowRef<LiveScreen[]>([])
/** Tabs are kept once they have been shown, until another account signs in. */
export const openTabs = shallowReactive(new Map<string, LiveScreen>())
export const currentTab = ref(HOME)
/** Whether the phone has already animated the last step, as an iPhone does after a swipe from the edge. */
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

/** "../login/login" is relative to the folder of the current screen. */
type Target = Address | Relative<Address>
type Relative<A> = A extends `/pages/${infer Rest}` ? `../${Rest}` : never
function absolute(path: Target) {
  return new URL(path, `http://app${path.startsWith('.') ? (topScreen.value?.path ?? HOME) : '/'}`).pathname as Address
}

// Navigations run one after another, because going back in the browser's history takes some time.
let last: Promise<unknown> = Promise.resolve()
function inTurn<T>(step: () => T | Promise<T>): Promise<T> {
  const next = last.then(step, step)
  last = next.catch(() => {})
  return next
}

let arrived: (() => void) | undefined
/** Moves within the browser's history, and waits until that is done. */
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

/** Shown if a screen's file can't be loaded. The history is already at that screen, so something has to be shown. */
let standIn: Component
const fileOrStandIn = (path: string) => screenFile(path).catch(() => standIn)

/** Differs between two starts of the app, but not after a reload. */
function startOfApp() {
  const note = visitNote<string>('app', 'start')
  const start = note.read() ?? Date.now().toString(36)
  note.write(start)
  return start
}

async function showTab(path: string) {
  // The tab's key stays the same after a reload, like the keys of the screens above it.
  const key = `${path} ${startOfApp()}`
  if (!openTabs.has(path)) openTabs.set(path, live({ ...entryFor(TAB, path, {}), key }, await fileOrStandIn(path)))
  currentTab.value = path
}

// The tabs are closed while the profile or the sign-in covers them, because what was typed and chosen there belongs to the
// previous account.
events.on('accountChanged', () => stack.value.length && openTabs.clear())

/** Shows the screen of a history entry, and closes all screens above it. */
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

/** Set while the back key has led below the tab. Its next press is the phone's own, and leaves the app. */
let leaving: ReturnType<typeof setTimeout> | undefined
/** Returns to the tab if the user stays. */
async function stay() {
  clearTimeout(leaving)
  if (leaving) await travel(Math.max(TAB - history.state.place, 0))
  if (history.state?.place >= TAB) leaving = undefined
}
async function onHistory(entry: Entry | null) {
  // An earlier step may have done or undone this one, too.
  if (!entry || history.state.place === here) return
  if (globalData.isLocked) return travel(here - history.state.place)
  const holder = backHolder(topScreen.value?.key)
  if (holder && entry.place < here) {
    await travel(here - history.state.place)
    // A question may have come in the meantime.
    ;(backHolder(topScreen.value?.key) ?? holder).close()
  } else if (entry.place < TAB && here === TAB) {
    toast('再按一次退出应用')
    leaving = setTimeout(() => inTurn(stay), 2000)
  } else if (entry.place < TAB) {
    // Several steps at once end at the tab.
    await travel(TAB - history.state.place)
    await settle(history.state)
  } else await settle(entry)
}

/** Reloads the screen below after a save, so that it is up to date when it slides in. */
let refreshed: Promise<unknown> | undefined
export function refreshBelow() {
  const below = stack.value.at(-2) ?? openTabs.get(currentTab.value)
  refreshed = Promise.all([...(below?.loads ?? [])].map((load) => load()))
}
const REFRESH_MS = 400

let closing: { key?: string; done: Promise<void> } | undefined
/** A second tap while a screen is opening counts as the same tap, unless the user has gone back in between. */
let opening: { what: string; done: Promise<void> } | undefined

export const router = {
  /** Opens a screen above the current one. Rejects if the address is unknown or a tab. */
  open(path: Target, values: object = {}, listeners: LiveScreen['listeners'] = {}): Promise<void> {
    const address = absolute(path)
    if (!isScreen(address) || isTab(address)) return Promise.reject(new Error(`no screen to open: ${path}`))
    const given = handOver(values)
    const what = `${here} ${address} ${JSON.stringify(given.query)}`
    if (opening?.what === what) return opening.done
    const done = inTurn(async () => {
      await stay()
      const component = await screenFile(address)
      // The user has gone back in the meantime.
      if (history.state?.place < here) return
      const entry = entryFor(here + 1, address, given.query)
      history.pushState(entry, '', addressOf(entry))
      here = entry.place
      stack.value = [...stack.value, live(entry, component, { ...given, listeners })]
    }).finally(() => opening?.done === done && (opening = undefined))
    opening = { what, done }
    return done
  },

  /** Replaces the current screen with another. */
  async replace(path: Target, values: object = {}): Promise<void> {
    const address = absolute(path)
    if (isTab(address)) return router.switchTab(address)
    if (!isScreen(address)) throw new Error(`no screen to open: ${path}`)
    return inTurn(async () => {
      await stay()
      const component = await screenFile(address)
      // The user has gone back in the meantime.
      if (history.state?.place < here) return
      const given = handOver(values)
      const entry = entryFor(here, address, given.query)
      history.replaceState(entry, '', addressOf(entry))
      stack.value = [...stack.value.filter((screen) => screen.place < here), live(entry, component, given)]
    })
  },

  /** Adds values that identify the screen of this visit, so that a reload restores them. It does nothing if another screen is above it. */
  note(visit: string, values: object) {
    const entry = history.state as Entry
    if (entry.key !== visit) return
    const noted = { ...entry, params: { ...entry.params, ...identifying(values) } }
    history.replaceState(noted, '', addressOf(noted))
    topScreen.value!.params = noted.params
  },

  /** Closes every screen and shows the tab. */
  switchTab(path: Target): Promise<void> {
    const address = absolute(path)
    if (!isTab(address)) return Promise.reject(new Error(`no tab: ${path}`))
    return inTurn(async () => {
      await travel(TAB - history.state.place)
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

  /** A second tap while the screen is closing counts as the same tap. */
  back(screens = 1): Promise<void> {
    const key = topScreen.value?.key
    if (closing && closing.key === key) return closing.done
    opening = undefined
    const done = inTurn(async () => {
      if (here <= TAB) return
      if (refreshed) await Promise.race([refreshed, new Promise((done) => setTimeout(done, REFRESH_MS))])
      refreshed = undefined
      // The user may have pressed the back key in the meantime.
      await travel(Math.max(here - screens, TAB) - history.state.place)
      await settle(history.state)
    }).finally(() => (closing = undefined))
    closing = { key, done }
    return done
  },

  /** Does the same as the back key, for buttons that lead back. The topmost layer closes first, and a form may ask the user. */
  async leave(): Promise<void> {
    const holder = backHolder(topScreen.value?.key)
    await (holder ? holder.close() : router.back())
  },

  /** The addresses of the open screens, with the tab first. If the app is locked, the lock is the last one. */
  routes: () => [currentTab.value, ...stack.value.map((screen) => screen.path), ...(globalData.isLocked ? [LOCK] : [])],
}

let askingToSignIn: Promise<void> | undefined
/** Opens the sign-in screen, unless it is already open or opening. Several requests may find out at once that the sign-in has expired. */
export async function askToSignIn(how: 'open' | 'replace' = 'open') {
  if (topScreen.value?.path === SIGN_IN) return
  askingToSignIn ??= router[how](SIGN_IN).finally(() => (askingToSignIn = undefined))
  await askingToSignIn
}

/** Shows the screen of the current address. A direct link gets the home grid below it. */
export async function startRouter(missingScreen: Component) {
  standIn = missingScreen
  // The page behind the app may take long to answer.
  addEventListener('beforeunload', () => clearTimeout(leaving))
  // Whoever taps something stays, and the back key then closes what has opened.
  addEventListener('click', () => leaving && void inTurn(stay), true)
  addEventListener('popstate', ({ state, hasUAVisualTransition }) => {
    if (arrived) return arrived()
    opening = undefined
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
  // The whole history is written before the first screen is loaded, so that a reload in between leads to the same place.
  history.replaceState(entryFor(0, HOME, {}), '', '/')
  history.pushState(tab, '', tab.path === HOME ? '/' : tab.path)
  if (!isScreen(path) || isTab(path)) return settle(tab)
  const asked = entryFor(TAB + 1, path, given.query)
  history.pushState(asked, '', addressOf(asked))
  await showTab(HOME)
  return settle(asked, given)
}
