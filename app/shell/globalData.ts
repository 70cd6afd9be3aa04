import { shallowReactive } from 'vue'

/** What the whole app shares while it runs. Nothing here is stored. */
export const globalData = shallowReactive({
  /** Whether the lock covers the app. */
  isLocked: false,
  /** When the app went into the background. 0 while it is in front. */
  backgroundAt: 0,
  /** Whether one of the phone's own pickers is open. The app then doesn't count as being in the background. */
  isInternalAction: false,
})
