import { clamp } from '../../decimal'
import { type Shaped, is, readJson } from '../../shape'

/*
 * The fields that a user gives an event type, and what a record holds for them. A record of the form carries the
 * definitions that it was made with, a quick record only their units: both read the same whatever becomes of the type.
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
  /** What a number or a text starts with; the top of a rating's scale. */
  default: is.optional(is.either(is.text(NAME_LENGTH), is.number(-1e15, 1e15), is.oneOf(null))),
  /** Of a switch: whether it starts on. */
  required: is.optional(is.oneOf(0, 1)),
  property: is.optional(is.list(option, 200)),
})
const value = is.either(is.text(2000), is.number(-1e15, 1e15), is.oneOf(true, false, null), is.list(is.text(NAME_LENGTH), 200))

/** Of a quick record, by the names of its fields. */
export const unitsShape = is.map(is.text(NAME_LENGTH), is.text(NAME_LENGTH), 200)
export const unitsOf = (definitions: readonly Definition[]) =>
  Object.fromEntries(definitions.flatMap(({ name, unit }) => (unit ? [[name, unit]] : [])))

export const definitionsShape = is.list(definition, 200)
/** One object a field, `{ name: value }`. */
export const contentShape = is.list(is.map(is.text(NAME_LENGTH), value, 1), 200)

export type Option = Shaped<typeof option> & { default?: string; colorIndex?: number }
export type Definition = Shaped<typeof definition>
export type Value = Shaped<typeof value>
export type Content = Shaped<typeof contentShape>

export const readDefinitions = (text?: string | null) => readJson(definitionsShape, text ?? '') ?? []
export const readContent = (text?: string | null) => readJson(contentShape, text ?? '') ?? []

export const topOf = (rating: Definition) => clamp(Math.round(Number(rating.default)) || SCALE.usual, SCALE.least, SCALE.most)

/** Older records hold a list as one text. */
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

/** Whether a value says anything: 0 and false do, a choice that isn't offered doesn't. */
function isFilled(definition: Definition | undefined, value?: Value): boolean {
  if (definition?.type === SINGLE) return !!optionOf(definition, value)
  if (definition?.type === MULTIPLE) return partsOf(value).some((name) => optionOf(definition, name))
  return definition?.type === PICTURES ? picturesOf(value).length > 0 : !isEmpty(value)
}

/** What the form shows for a field. Only in a new record does one that isn't in the content take its default. */
export function formValue(definition: Definition, content: Content, isNew: boolean): Value {
  const { name, type, required } = definition
  const held = content.find((entry) => Object.hasOwn(entry, name))?.[name]
  if (type === SWITCH) return Number(held ?? (isNew && required)) === 1
  if (type === RATING) return Number(held) || 0
  if (type === MULTIPLE) return partsOf(held)
  if (type === SINGLE) return optionOf(definition, held)?.name ?? ''
  return String(held ?? (isNew && type !== PICTURES ? (definition.default ?? '') : ''))
}

/** The content as the form holds it: a value for each field, in their order. */
export const wholeContent = (definitions: readonly Definition[], valueOf: (definition: Definition) => Value): Content =>
  definitions.map((definition) => ({ [definition.name]: valueOf(definition) }))

/** What the form stores, and the first required field that lacks its value. */
export function formContent(definitions: Definition[], valueOf: (definition: Definition) => Value) {
  const hasValue = (definition: Definition) => isFilled(definition, valueOf(definition))
  return {
    missing: definitions.find((definition) => definition.required && !hasValue(definition)),
    content: definitions.filter(hasValue).map((definition) => ({ [definition.name]: valueOf(definition) })),
  }
}

/** A quick record takes each field's default; a field without one keeps its place as an empty object. */
export const quickContent = (definitions: Definition[]): Content =>
  definitions.map(({ name, type, required, default: start }) => {
    if (type === SWITCH) return { [name]: required === 1 }
    // Nobody has given a rating: what stands there is the top of its scale.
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

/** A record's values as they are read. */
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

/** What stands for a day in the calendar: the first picture of its last field that has any. */
export const pictureOfDay = (records: readonly { content: string; remark: string | null }[]) =>
  records.flatMap((record) => entriesOf(record).flatMap(({ pictures }) => pictures?.[0] ?? [])).at(-1)
