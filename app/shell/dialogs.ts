import { type VNode, type Component, shallowReactive, watch } from 'vue'
import type { GlyphName } from '../layers'
import { layers } from './layers'
import { stack } from './router'

/*
 * A dialog is a question that one awaits; cancelling is an answer too. A dialog component emits `answer`
 * with what was chosen, or with nothing. It ends unanswered with the screen on which it was asked.
 */

interface OpenDialog {
  key: number
  component: Component
  props: object
  answer: (value?: unknown) => void
}
export const openDialogs = shallowReactive<OpenDialog[]>([])
let count = 0

/** `isOver` tells when the question has settled itself. */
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
  /** "" leaves the button out. */
  cancel?: string
  confirm?: string
  /** Draws the confirming button in the warning colour. */
  danger?: boolean
  /** Stands above the title. */
  sign?: 'warning' | 'done'
}
/** Whether the second button was pressed. */
export const modal = async (texts: ModalTexts = {}, isOver?: () => boolean) => (await ask<boolean>(layers.modal, texts, isOver)) === true

export interface SheetRow {
  key: string
  text: string
  /** A line below the text. */
  about?: string
  glyph?: GlyphName
  danger?: boolean
}
/** Which record the rows are about. */
export interface SheetHead {
  title?: string
  text?: string
  picture?: string
  /** Draws what stands for the record where it has no picture. */
  tile?: () => VNode
}
/** The key of the row that was chosen; undefined when none was. `chosen` marks the row that holds now. */
export const actionSheet = <const R extends SheetRow>(rows: readonly R[], head: SheetHead & { chosen?: string } = {}) =>
  ask<R['key']>(layers.actionSheet, { rows, ...head })
