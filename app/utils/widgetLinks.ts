import { type WidgetLink, pathFromWidgetRaw, widgetTarget } from '@/common/widgetAddress'
import { isTab } from '@/pages'
import { clock } from '@/shell/clock'
import { globalData } from '@/shell/globalData'
import { launchArguments, plugin } from '@/shell/plugins'
import { router, topScreen } from '@/shell/router'
import { storage } from '@/shell/storage'

/*
 * Handles taps on the home-screen widgets. The phone may report a tap late, so the app looks for one several times after it comes
 * to the front, and also tries several times to open the screen. While the app is locked, the link waits. Each link is opened
 * only once.
 */

const CHECKS = [100, 400, 900, 1600, 2600, 4000]
const ATTEMPTS = [300, 1000, 2000, 3500]
/** If the plug-in takes longer than this, its reply counts as lost. */
const UNANSWERED = 1500
/** Within this time the same link counts as the same tap. */
const SAME_TAP = 6000
/** For this long after opening a link, the app doesn't look for others when it comes to the front. */
const SETTLING = 15_000
/** The phone keeps reporting the last link, so the same screen isn't opened from a widget again within this time. */
const RECENTLY = 600_000

type Target = NonNullable<ReturnType<typeof widgetTarget>>
interface Opening extends Target {
  key: string
  section: string
  at: number
  isDone?: boolean
  isTrying?: boolean
  /** Whether the link has to wait because the app is locked. */
  isHeld?: boolean
}

let latest: Opening | undefined
let askedAt = 0
let timers: ReturnType<typeof setTimeout>[] = []

const now = () => clock.now().getTime()
const hasSettled = () => !latest || now() - latest.at >= SETTLING

function later(times: number[], step: (isLast: boolean) => void) {
  for (const timer of timers) clearTimeout(timer)
  timers = times.map((ms, i) => setTimeout(() => step(i === times.length - 1), ms))
}

export function scheduleWidgetDeepLinkChecks() {
  if (hasSettled()) later(CHECKS, () => void handleWidgetDeepLink())
}

/** The link that the phone reports, and a key that identifies the tap. */
async function pendingLink(): Promise<WidgetLink & { key: string }> {
  const widgets = plugin('TimelineWidget')
  if (widgets?.getPendingWidgetDeepLink)
    try {
      const answer = await new Promise((done) => widgets.getPendingWidgetDeepLink!({}, done))
      const { path, section = '', raw, time = '' } = (answer ?? {}) as { path?: string; section?: string; raw?: string; time?: unknown }
      if (path) return { path, section, key: `native:${raw || path}:${time}` }
    } catch {
      console.warn('[WidgetLink] the plug-in did not answer')
    }
  const text = launchArguments()
  return { ...pathFromWidgetRaw(text), key: `runtime:${text}` }
}

/** Looks for a link once. With `forced` it does so even shortly after another one was opened. */
export async function handleWidgetDeepLink(forced = false) {
  if (globalData.isLocked || (!forced && !hasSettled()) || now() - askedAt < UNANSWERED) return
  askedAt = now()
  const link = await pendingLink()
  askedAt = 0
  const target = widgetTarget(link)
  if (!target) return
  const isKnown =
    storage.getSync('widget_last_consumed_deeplink_key') === link.key ||
    (storage.getSync('widget_last_opened_page_path') === link.path &&
      now() - (storage.getSync('widget_last_opened_page_time') ?? 0) < RECENTLY)
  if (isKnown) forget()
  else openWidgetPage(target, link)
}

const forget = () => plugin('TimelineWidget')?.clearPendingWidgetDeepLink?.({}, () => {})

function openWidgetPage(target: Target, { path, section, key }: WidgetLink & { key: string }) {
  const at = now()
  if (latest?.key === key && at - latest.at < SAME_TAP) return
  console.info('[WidgetLink] opening', target.route)
  latest = { ...target, key, section, at }
  if (section) {
    storage.setSync('widget_target_section', section)
    storage.setSync('widget_target_section_time', at)
  }
  storage.setSync('widget_last_opened_page_path', path)
  storage.setSync('widget_last_opened_page_time', at)
  storage.setSync('widget_last_consumed_deeplink_key', key)
  forget()
  tryToOpen(latest)
}

const tryToOpen = (opening: Opening) => later(ATTEMPTS, (isLast) => void attempt(opening, isLast))

async function attempt(opening: Opening, isLast: boolean) {
  const { route, params, section } = opening
  if (opening !== latest || opening.isDone || opening.isTrying) return
  opening.isHeld = globalData.isLocked
  if (opening.isHeld) return
  opening.isTrying = true
  try {
    if (topScreen.value?.path === route) {
      // The screen is already open, and reads the section when it is shown.
      if (section) for (const hook of topScreen.value.shows) hook()
    } else if (isTab(route)) await router.switchTab(route)
    else if (isLast) await router.open(route, params).catch(() => router.relaunch(route, params))
    else await router.open(route, params)
    opening.isDone = true
  } catch {
    console.warn('[WidgetLink] not opened yet:', route)
  }
  opening.isTrying = false
}

/** Called after unlocking. Opens the link that had to wait, or looks for a new one. */
export function resumeWidgetDeepLink() {
  if (latest?.isHeld && !latest.isDone) return tryToOpen(latest)
  scheduleWidgetDeepLinkChecks()
  void handleWidgetDeepLink(true)
}
