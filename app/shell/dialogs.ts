import { type VNode, type Component, shallowReactive, watch } from 'vue'
import type { GlyphName } from '../layers'
import { layers } from './drawnLayers'
import { stack } from './router'

/*
 * A dialog is a question that the caller awaits. A dialog component emits `answer` with the user's choice, or with nothing if the
 * dialog is cancelled. If the screen that has asked is closed, the dialog closes without an answer.
 */

interface OpenDialog {
  key: number
  component: Component
  props: object
  answer: (value?: unknown) => void
}
export const openDialogs = shallowReactive<OpenDialog[]>([])
let count = 0

/** `isOver` returns true once the question no longer matters. */
export function ask<T>(component: Component, props: object = {}, isOver = () => false): Promise<T | undefined> {
  const screen = stack.value.at(-1)
  return new Promise((done) => {
    const dialog: OpenDialog = {
      key: ++count,
      component,
      props,
      answer(value) {
        const place = openDialogs.indexOf(dialog)
        if (place >= 0) openDialogs.splice(place, 1)
        stop()
        done(value as T | undefined)
      },
    }
    openDialogs.push(dialog)
    const isLeft = () => !!screen && !stack.value.includes(screen)
    const stop = watch(
      () => isLeft() || isOver(),
      () => dialog.answer(),
      { flush: 'sync' },
    )
  })
}

export interface ModalTexts {
  title?: string
  text?: string
  /** "" hides the button. */
  cancel?: string
  confirm?: string
  /** Shows the confirming button in the warning colour. */
  danger?: boolean
  /** Shown above the title. */
  sign?: 'warning' | 'done'
}
/** Returns whether the user has confirmed. */
export const modal = async (texts: ModalTexts = {}, isOver?: () => boolean) => (await ask<boolean>(layers.modal, texts, isOver)) === true

export interface SheetRow {
  key: string
  text: string
  /** A line below the text. */
  about?: string
  glyph?: GlyphName
  danger?: boolean
}
/** Shows which record the rows are about. */
export interface SheetHead {
  title?: string
  text?: string
  picture?: string
  /** Draws a tile for a record without a picture. */
  tile?: () => VNode
}
/** Returns the key of the chosen row, or undefined if the user cancels. `chosen` marks the current row. */
export const actionSheet = <const R extends SheetRow>(rows: readonly R[], head: SheetHead & { chosen?: string } = {}) =>
  ask<R['key']>(layers.actionSheet, { rows, ...head })
