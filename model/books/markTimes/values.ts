import { clamp } from '../../decimal'
import { type Shaped, is, readJson } from '../../shape'

/*
 * The fields that the user defines for an event type, and the values that a record has for them. A record from the form stores
 * the definitions that it was made with, and a quick record stores only their units. So both stay readable, whatever happens to
 * the type.
 */

export const [NUMBER, TEXT, SINGLE, MULTIPLE, SWITCH, PICTURES, RATING] = [1, 2, 3, 4, 5, 6, 7] as const
export const NAME_LENGTH = 32
export const TEXT_LENGTH = 500
export const SCALE = { least: 3, usual: 5, most: 10 }

const option = is.object({ name: is.text(NAME_LENGTH), color: is.optional(is.text(9)) })
const definition = is.object({
  name: is.text(NAME_LENGTH),
  type: is.whole(0, 99),
  unit: is.optional(is.text(NAME_LENGTH)),
  /** The default of a number or a text, or the highest rating. */
  default: is.optional(is.either(is.text(NAME_LENGTH), is.number(-1e15, 1e15), is.oneOf(null))),
  /** For a switch, whether it is on by default. */
  required: is.optional(is.oneOf(0, 1)),
  property: is.optional(is.list(option, 200)),
})
const value = is.either(is.text(2000), is.number(-1e15, 1e15), is.oneOf(true, false, null), is.list(is.text(NAME_LENGTH), 200))

/** The units of a quick record, by the name of the field. */
export const unitsShape = is.map(is.text(NAME_LENGTH), is.text(NAME_LENGTH), 200)
export const unitsOf = (definitions: readonly Definition[]) =>
  Object.fromEntries(definitions.flatMap(({ name, unit }) => (unit ? [[name, unit]] : [])))

export const definitionsShape = is.list(definition, 200)
/** One object for each field: `{ name: value }`. */
export const contentShape = is.list(is.map(is.text(NAME_LENGTH), value, 1), 200)

export type Option = Shaped<typeof option> & { default?: string; colorIndex?: number }
export type Definition = Shaped<typeof definition>
export type Value = Shaped<typeof value>
export type Content = Shaped<typeof contentShape>

export const readDefinitions = (text?: string | null) => readJson(definitionsShape, text ?? '') ?? []
export const readContent = (text?: string | null) => readJson(contentShape, text ?? '') ?? []

export const topOf = (rating: Definition) => clamp(Math.round(Number(rating.default)) || SCALE.usual, SCALE.least, SCALE.most)

/** Older records store a list as one text. */
function partsOf(value?: Value) {
  if (typeof value === 'string') return value.split(',').filter(Boolean)
  return Array.isArray(value) ? value : []
}
const picturesOf = (value?: Value) =>
  partsOf(value)
    .map((part) => part.trim())
    .filter((part) => /\.(jpe?g|png|gif|bmp|webp)$/i.test(part))
const optionOf = ({ property }: Definition, name?: Value) => property?.find((option) => option.name === String(name))

function isEmpty(value?: Value): boolean {
  if (typeof value === 'string') return /^[\s,]*$/.test(value) || ['[]', '{}', 'null', 'undefined'].includes(value.trim())
  return Array.isArray(value) ? !value.length : value === null || value === undefined
}

/** Whether the field has a value. 0 and false are values, but a choice that isn't offered isn't one. */
function isFilled(definition: Definition | undefined, value?: Value): boolean {
  if (definition?.type === SINGLE) return !!optionOf(definition, value)
  if (definition?.type === MULTIPLE) return partsOf(value).some((name) => optionOf(definition, name))
  return definition?.type === PICTURES ? picturesOf(value).length > 0 : !isEmpty(value)
}

/** What the form shows for a field. In a new record, a field without a value shows its default. */
export function formValue(definition: Definition, content: Content, isNew: boolean): Value {
  const { name, type, required } = definition
  const held = content.find((entry) => Object.hasOwn(entry, name))?.[name]
  if (type === SWITCH) return Number(held ?? (isNew && required)) === 1
  if (type === RATING) return Number(held) || 0
  if (type === MULTIPLE) return partsOf(held)
  if (type === SINGLE) return optionOf(definition, held)?.name ?? ''
  return String(held ?? (isNew && type !== PICTURES ? (definition.default ?? '') : ''))
}

/** The values of the form, with one for each field, in order. */
export const wholeContent = (definitions: readonly Definition[], valueOf: (definition: Definition) => Value): Content =>
  definitions.map((definition) => ({ [definition.name]: valueOf(definition) }))

/** What the form saves, and the first required field without a value. */
export function formContent(definitions: Definition[], valueOf: (definition: Definition) => Value) {
  const hasValue = (definition: Definition) => isFilled(definition, valueOf(definition))
  return {
    missing: definitions.find((definition) => definition.required && !hasValue(definition)),
    content: definitions.filter(hasValue).map((definition) => ({ [definition.name]: valueOf(definition) })),
  }
}

/** A quick record has the default of each field. A field without a default is stored as an empty object. */
export const quickContent = (definitions: Definition[]): Content =>
  definitions.map(({ name, type, required, default: start }) => {
    if (type === SWITCH) return { [name]: required === 1 }
    // Nobody has given a rating, since this value is only the highest one possible.
    return type === RATING || (start ?? '') === '' ? {} : { [name]: start! }
  })

interface Entry {
  name: string
  text?: string
  pictures?: string[]
  tags?: Option[]
  rating?: { value: number; top: number }
}

function textOf(value: Value) {
  if (typeof value === 'boolean') return value ? '✅' : '❌'
  return Array.isArray(value) ? value.join(', ') : String(value)
}

/** The values of a record, ready to show. */
export function entriesOf(record: { content: string; remark: string | null; units?: string }): Entry[] {
  const own = readDefinitions(record.remark)
  const units = readJson(unitsShape, record.units || '{}') ?? {}
  return readContent(record.content).flatMap((entry): Entry | [] => {
    const [name = '', value = null] = Object.entries(entry)[0] ?? []
    const definition = own.find((one) => one.name === name)
    if (!isFilled(definition, value)) return []
    if (!definition) {
      const pictures = picturesOf(value).filter((path) => path.includes('/upload/'))
      return pictures.length ? { name, pictures } : { name, text: textOf(value) + (units[name] ?? '') }
    }
    if (definition.type === PICTURES) return { name, pictures: picturesOf(value) }
    if (definition.type === SINGLE) return { name, tags: [optionOf(definition, value)!] }
    if (definition.type === MULTIPLE) return { name, tags: partsOf(value).map((part) => optionOf(definition, part) ?? { name: part }) }
    if (definition.type === RATING) return { name, rating: { value: Number(value) || 0, top: topOf(definition) } }
    return { name, text: textOf(value) + (definition.unit ?? '') }
  })
}

/** The picture that the calendar shows for a day: the first one of the last field that has any. */
export const pictureOfDay = (records: readonly { content: string; remark: string | null }[]) =>
  records.flatMap((record) => entriesOf(record).flatMap(({ pictures }) => pictures?.[0] ?? [])).at(-1)
