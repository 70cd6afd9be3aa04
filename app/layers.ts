import ActionSheet from './components/sheets/ActionSheet.vue'
import Modal from './components/sheets/Modal.vue'

export type { GlyphName } from './components/glyphs'

/** What the shell's dialogs and pickers look like, as pages.ts says it of the screens. A function loads its layer when it first opens. */
export const layers = {
  actionSheet: ActionSheet,
  modal: Modal,
  scanner: async () => (await import('./components/sheets/CodeScanner.vue')).default,
  toggles: async () => (await import('./components/sheets/ToggleSheet.vue')).default,
  wheels: async () => (await import('./components/sheets/WheelPicker.vue')).default,
}
