import { shallowReactive } from 'vue'

/** What the whole app shares while it runs. Nothing of it outlives the process. */
export const globalData = shallowReactive({
  /** The lock covers the app. */
  isLocked: false,
  /** When the app went to the background; 0 while it is in front. */
  backgroundAt: 0,
  /** The phone's own picker is open: while it is, the app isn't away. */
  isInternalAction: false,
})
