import { plainNumber } from '@model/plainNumber'
import { toast } from './notice'

/*
 * What every field does with typed text before a form sees it. A number becomes plain (`model/plainNumber.ts`), a text that is cut
 * at its limit says so, and a word that is still being composed isn't lost when the user leaves.
 */

type Field = HTMLInputElement | HTMLTextAreaElement

/** A code, such as a PIN, is also typed on the number pad, but stays as it is. */
const NUMBER = 'input:is([inputmode=decimal], [inputmode=numeric]):not([data-verbatim])'
const isField = (target: EventTarget | null): target is Field => target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
const isNumber = (target: EventTarget | null): target is Field => isField(target) && target.matches(NUMBER)
const isLimited = (target: EventTarget | null): target is Field => isField(target) && target.maxLength >= 0

/**
 * What the user has typed since the field got the focus, and the number that it shows instead. "1,23" is a decimal until "1,234"
 * is typed, so the whole text has to be read again after each key.
 */
let typed = { text: '', shown: '' }
addEventListener('focusin', () => (typed = { text: '', shown: '' }))

/**
 * Whether the comma key can only mean the decimal point. The number pad of an iPhone has a single key for it, which is a comma in
 * many countries. Somebody there who types 3,450 kg must not get 3450.
 */
export const hasDecimalComma = /iPhone/.test(navigator.userAgent) || (0.5).toLocaleString().includes(',')

/** The typed text after a key, or else what the field shows now. */
function textOf(value: string, { data, inputType }: InputEvent) {
  const { text, shown } = typed
  // What was pasted is a whole number. The next keys change what is left of it.
  if (data?.length !== 1 && inputType !== 'deleteContentBackward') return plainNumber(value)
  if (data === ',' && hasDecimalComma && /^-?\d+,\d*$/.test(value)) return value.replace(',', '.')
  // Keys change a whole number as it is shown: a 5 after "1,234" makes 12345. Only the next comma needs the first one.
  if (data !== ',' && !shown.includes('.')) return value
  if (data?.length === 1 && value === shown + data) return text + data
  if (inputType === 'deleteContentBackward' && value === shown.slice(0, -1)) return text.slice(0, -1)
  return value
}

function showNumber(field: Field, text: string) {
  const shown = plainNumber(text)
  typed = { text, shown }
  if (shown === field.value) return
  const behind = field.value.length - (field.selectionEnd ?? field.value.length)
  field.value = shown
  const caret = Math.max(0, shown.length - behind)
  field.setSelectionRange(caret, caret)
}

const tellCut = (field: Field) => toast(`最多${field.maxLength}个字符，超出的部分没有填入`)

/** Safari only tells this event the whole text. `beforeinput` gets what is left of it after the cut. */
function textInput(event: Event) {
  const { target: field, data } = event as CompositionEvent
  if (!isLimited(field)) return
  const { value, maxLength, selectionStart, selectionEnd } = field
  const [from, to] = [selectionStart ?? value.length, selectionEnd ?? value.length]
  // Nobody needs to be told that a full field takes no more keys.
  if (data.length <= Math.max(maxLength - value.length + to - from, 2)) return
  if (!isNumber(field)) return tellCut(field)
  // A part of a number would be another number. Its plain form may be short enough.
  event.preventDefault()
  const text = value.slice(0, from) + data + value.slice(to)
  if (plainNumber(text).length > maxLength) return toast(`最多${maxLength}个字符，没有填入`)
  showNumber(field, text)
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

function input(event: Event) {
  if (!isNumber(event.target)) return
  // The form gets it at the end of the composition.
  if ((event as InputEvent).isComposing) event.stopPropagation()
  else showNumber(event.target, textOf(event.target.value, event as InputEvent))
}

/** The field in which a word is being composed. Forms only get finished words. */
let composing: Field | undefined

function endWord({ target: field, data }: CompositionEvent) {
  composing = undefined
  if (isLimited(field) && data && field.value.length + data.length > field.maxLength && !field.value.includes(data)) tellCut(field)
  // Fields without `v-model` get no other event for the finished word.
  if (isNumber(field)) field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Takes over an unfinished word as it is. */
export const finishWord = () => void composing?.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))

/**
 * Selects what a field shows when it gets the focus, so that the first key takes its place. Safari would drop the selection when
 * the finger is lifted.
 */
export function selectAll({ target }: Event) {
  const field = target as HTMLInputElement
  field.select()
  field.addEventListener('mouseup', (event) => event.preventDefault(), { once: true })
}

addEventListener('textInput', textInput, { capture: true })
addEventListener('input', input, { capture: true })
addEventListener('compositionstart', ({ target }) => isField(target) && (composing = target), { capture: true })
addEventListener('compositionend', endWord, { capture: true })
// The user saves, goes back or leaves the app in the middle of a word.
for (const type of ['click', 'popstate', 'visibilitychange']) addEventListener(type, finishWord, { capture: true })
