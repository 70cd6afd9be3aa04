import ActionSheet from './components/sheets/ActionSheet.vue'
import Modal from './components/sheets/Modal.vue'

export type { GlyphName } from './components/glyphs'

/** The components for the shell's dialogs and pickers. A function loads its component when it is first opened. */
export const layers = {
  actionSheet: ActionSheet,
  modal: Modal,
  scanner: async () => (await import('./components/sheets/CodeScanner.vue')).default,
  toggles: async () => (await import('./components/sheets/ToggleSheet.vue')).default,
  wheels: async () => (await import('./components/sheets/WheelPicker.vue')).default,
}
