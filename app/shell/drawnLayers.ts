import type { layers as drawn } from '../layers'

/** The components for dialogs and pickers. The app fills this in when it starts, so that the code here needn't import them. */
export const layers = {} as typeof drawn
