import type { layers as drawn } from '../layers'

/** What the dialogs and pickers look like. The app hands it over at its start: a sheet that is left asks questions itself. */
export const layers = {} as typeof drawn
