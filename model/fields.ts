import { isIdentifying } from './address'
import { isClock, isDay, isMoment } from './day'
import { toCents } from './money'
import { lineText } from './plainText'
import { Refusal } from './refusal'
import { type Shape, isWithin, readJson } from './shape'
import { type Since, savedAs } from './versions'

/*
 * A kind of record is declared once, by what its fields mean. From the declaration follow the TypeScript type that app and server
 * share, the columns of the table, how incoming values are read and refused, which ids must belong to the same account, and what
 * is encrypted.
 *
 * Whatever a field accepts must cause no trouble when it is read later. So a field with a structure declares its shape (`json`,
 * `jsonText`), a number that is calculated with declares its range (`ranged`), and a field that can't be empty says so
 * (`required`).
 */

export type Stored = string | number | null
type Row = Readonly<Record<string, Stored>>
export type Says = (value: unknown, values: Readonly<Record<string, unknown>>) => string | undefined

export interface Field<T = unknown> {
  readonly column: 'INTEGER' | 'REAL' | 'TEXT'
  /** The field's name in messages to the user. */
  readonly label: string
  /** What a record holds if nothing was sent for the field. */
  readonly empty: Stored
  /** Turns an incoming value into the stored one. Throws a `Refusal` with a text for the user. */
  read(value: unknown): Stored
  /** Turns the stored value into the one that a reply contains. */
  show(value: Stored): T
  /** The kind of the record that the stored id refers to. */
  readonly ref?: string
  /** The record is a part of the one that the id refers to. */
  readonly belongs?: boolean
  /** The record that the id refers to may have been deleted without a trace. */
  readonly mayBeGone?: boolean
  /**
   * The text that a form shows for the value, if that isn't the value itself. Undefined if the form shows a picture instead.
   * `values` also has the fields that form one value with this one.
   */
  readonly says?: Says
  /** A record can't be created without it. */
  readonly required?: boolean
  /** The smallest and the largest number that it accepts. */
  readonly range?: readonly [number, number]
  /** The text may be as long as a book. */
  readonly long?: boolean
  readonly sealed?: boolean
  /**
   * Makes the value that the server writes with each save, whatever the request says. `before` is the value until then. A new
   * record has none.
   */
  stamp?(at: { now: Date; moment: string }, row: Row, before?: T): Stored
  /** While this is set, the record's reminders don't ring. */
  readonly silences?: boolean
  /** The entries are joined by commas. */
  readonly isList?: boolean
  /** Only a form has the field, and it isn't sent. */
  readonly isShownOnly?: boolean
}

export type Fields = Record<string, Field>

export interface RecordKind<K extends string = string, F extends Fields = Fields> {
  readonly kind: K
  readonly fields: F
  /**
   * Fields that form one value, such as a weight and its unit. One of them from this device makes no sense beside the other from
   * another device.
   */
  readonly together?: readonly (readonly string[])[]
}

export function recordKind<K extends string, F extends Fields>(
  kind: K,
  fields: F,
  rules: { together?: readonly (readonly (keyof F & string)[])[] } = {},
): RecordKind<K, F> {
  for (const [name, field] of Object.entries(fields)) {
    if (field.sealed && isIdentifying(name)) throw new Error(`${kind}.${name} is sealed, but values with that name may appear in addresses`)
    if (/Id$/.test(name) && field.column === 'INTEGER' && !field.ref && !field.says)
      throw new Error(`${kind}.${name} looks like the id of a record. Declare it with belongsTo() or choice()`)
  }
  return { kind, fields, ...rules }
}

interface Base {
  id: number
  userId: number
  createTime: string
  updateTime: string
  /** Grows with every change. A save names the revision that its form was filled from. */
  revision: number
}
export type Values<F> = { -readonly [N in keyof F]: F[N] extends Field<infer T> ? T : never }
export type RecordOf<R> = R extends RecordKind<string, infer F> ? Base & Values<F> : never

const isEmpty = (value: unknown) => value === undefined || value === null || value === ''

/** No number in a record is larger, so that sums and products stay finite. */
export const GREATEST = 9_999_999_999

function readNumber(value: unknown, label: string): number | null {
  if (isEmpty(value)) return null
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim())
  const number = isNumber ? Number(value) : NaN
  if (!Number.isFinite(number)) throw new Refusal(`${label}不是有效的数字`)
  if (Math.abs(number) > GREATEST) throw new Refusal(`${label}过大`)
  return number
}

function readWhole(value: unknown, label: string): number | null {
  const number = readNumber(value, label)
  if (number !== null && !Number.isSafeInteger(number)) throw new Refusal(`${label}应为整数`)
  return number
}

function readText(value: unknown, max: number, label: string): string {
  if (isEmpty(value)) return ''
  if (typeof value === 'object') throw new Refusal(`${label}格式不正确`)
  const text = String(value)
  if (!isWithin(text, max)) throw new Refusal(`${label}最多${max}个字`)
  return text
}

/** A field whose replies contain the value as it is stored. */
const plain = <T extends Stored>(column: Field['column'], label: string, empty: T, read: Field<T>['read']): Field<T> => ({
  column,
  label,
  empty,
  read,
  show: (value) => value as T,
})

/** A text of at most `max` characters. It is "" when empty. */
export const text = (max: number, label = '内容', empty = '') => plain<string>('TEXT', label, empty, (value) => readText(value, max, label))
/** Rich text. The limit is several books long, which can still be read quickly. */
export const longText = (label = '内容'): Field<string> => ({ ...rich(text(2_000_000, label)), long: true })

/** A text that is empty or passes the test. */
export const fitting = (field: Field<string>, fits: (text: string) => boolean, complaint = `${field.label}格式不正确`): Field<string> => ({
  ...field,
  read(value) {
    const read = field.read(value) as string
    if (read && !fits(read)) throw new Refusal(complaint)
    return read
  },
})
/** "2026-03-14" or "". */
export const day = (label = '日期') => fitting(text(40, label), isDay)
/** Nobody wants to read the seconds of a time. */
const upTo =
  (length: number): Says =>
  (time) =>
    String(time ?? '').slice(0, length)
/** "2026-03-14 09:30:00" or "". The seconds may be missing. */
export const moment = (label = '时间') => worded(fitting(text(40, label), isMoment), upTo(16))
/** A day and a blank, followed by the time if there is one: "2026-03-14 09:30:00", "2026-03-14 ". */
export const dayAndTime = (label = '时间') => fitting(text(40, label), (text) => isMoment(text) || isDay(text.trimEnd()))
/** "09:30" or "09:30:00" or "". */
export const clock = (label = '时间') => worded(fitting(text(40, label), isClock), upTo(5))
/** "#RRGGBB" or "". */
export const colour = (label = '颜色', empty = '') => fitting(text(7, label, empty), (text) => /^#[\da-f]{6}$/i.test(text))

export const whole = (label = '数字', empty: number | null = null) => plain('INTEGER', label, empty, (value) => readWhole(value, label))
export const decimal = (label = '数字') => plain<number | null>('REAL', label, null, (value) => readNumber(value, label))
/** An amount of money. It is stored in whole cents and sent as a number with two decimals. It is null when empty. */
export const money = (label = '金额'): Field<number | null> => ({
  column: 'INTEGER',
  label,
  empty: null,
  read(value) {
    const amount = readNumber(value, label)
    return amount === null ? null : toCents(amount)
  },
  show: (cents) => (cents === null ? null : (cents as number) / 100),
})
/** A whole number that stands for something, such as an icon. */
export const sign = (label: string, empty: number | null = null): Field<number | null> => wordless(whole(label, empty))
/** One of a few whole numbers. The first one is the default. */
export function code<const C extends readonly number[]>(codes: C, label: string): Field<C[number]> {
  const first: C[number] = codes[0]!
  const read = (value: unknown) => {
    const number = readWhole(value, label) ?? first
    if (!codes.includes(number)) throw new Refusal(`${label}不正确`)
    return number
  }
  return wordless(plain('INTEGER', label, first, read))
}
/** 0 or 1. A form shows it as a switch unless other `words` are given. */
export const flag = (label: string, words: readonly [off: string, on: string] = ['关', '开']) => worded(code([0, 1], label), words)

/**
 * The id of another record that the user has chosen, such as a category. It belongs to the account or is shared by all. 0 means
 * none. If the other record is deleted, this one stays and still shows its name. For a part of another record use `belongsTo`.
 */
export const choice = (kind: string, label = '所选记录'): Field<number> => ({
  ...plain<number>('INTEGER', label, 0, (value) => readWhole(value, label) ?? 0),
  ref: kind,
})
/** For a `choice` whose record can be deleted without a trace. Whatever shows the field has to expect that. */
export const mayBeGone = (field: Field<number>): Field<number> => ({ ...field, mayBeGone: true })
/** The id of the record that this one is a part of, such as a payment's account. If that is deleted, so is this one. */
export const belongsTo = (kind: string, label?: string): Field<number> => ({ ...choice(kind, label), belongs: true })

/** A structure may be sent as it is or as JSON text. */
function readShaped(value: unknown, shape: Shape<unknown>, label: string): string {
  const text = typeof value === 'string' ? value : JSON.stringify(value)
  if (readJson(shape, text) === undefined) throw new Refusal(`${label}格式不正确`)
  return text
}
/** A value with a structure. Replies contain it as it is. It is null when empty. */
export const json = <T>(shape: Shape<T>, label = '内容'): Field<T | null> =>
  wordless({
    column: 'TEXT',
    label,
    empty: null,
    read: (value) => (isEmpty(value) ? null : readShaped(value, shape, label)),
    show: (value) => (value === null ? null : JSON.parse(value as string)),
  })
/** The same, but replies contain its JSON text, which `readJson` reads. It is "" when empty. */
export const jsonText = (shape: Shape<unknown>, label = '内容') =>
  wordless(plain<string>('TEXT', label, '', (value) => (isEmpty(value) ? '' : readShaped(value, shape, label))))

export const created = (): Field<string> => ({
  ...plain<string>('TEXT', '创建时间', '', () => ''),
  stamp: ({ moment }, _, before) => before ?? moment,
})

/**
 * A number that grows with each save, even if the server's clock was set back. Lists use it to ask for what has changed, whatever
 * the clocks of the phones say.
 */
export const revision = (): Field<number> => ({
  ...plain<number>('INTEGER', '版本', 0, () => 0),
  stamp: ({ now }, _, before = 0) => Math.max(+now, before + 1),
})

/**
 * The history of these fields, oldest first. A change applies from the day on which it is made (see `versions.ts`). Fields that
 * are `together` form one value and change together.
 */
export function versions<F extends Fields>(of: F, together?: readonly (keyof F & string)[]): Field<Since<Values<F>>[]> {
  return {
    column: 'TEXT',
    label: '历史',
    empty: '[]',
    read: () => '[]',
    show: (kept) => JSON.parse(kept as string),
    stamp({ moment }, row, before) {
      const values = Object.entries(of).map(([name, field]) => [name, field.show(row[name] ?? field.empty)])
      const now = { ...Object.fromEntries(values), from: moment.slice(0, 10) } as Since<Values<F>>
      return JSON.stringify(savedAs(before, now, together))
    },
  }
}

/** Gives the texts that a form shows for the values, as a list or a function: `worded(code([0, 1, 2], '卡类型'), CARD_KINDS)`. */
export const worded = <T>(field: Field<T>, words: readonly string[] | Says): Field<T> => ({
  ...field,
  says: typeof words === 'function' ? words : (value) => words[Number(value)],
})
/** For a list, names the fields of its rows that a form shows: `worded(jsonText(entries, '科目成绩'), rowWords('name', 'grade'))`. */
export const rowWords =
  (...names: string[]): Says =>
  (rows) =>
    (rows as Row[]).map((row) => names.map((name) => row[name]).join(' ')).join('、')
/** The value is HTML, and is shown as plain text. */
export const rich = (field: Field<string>): Field<string> => worded(field, (html) => lineText(String(html ?? '')))
/** A form shows the value as a picture, or hides it. */
export const wordless = <T>(field: Field<T>): Field<T> => worded(field, () => undefined)

/** While this field is set, for example because the record is archived, the record's reminders don't ring. */
export const silencing = <T extends number>(field: Field<T>): Field<T> => ({ ...field, silences: true })

/** The entries are joined by commas. */
export const listed = (field: Field<string>): Field<string> => ({ ...field, isList: true })

/** Stored encrypted. Don't use it for the path of a picture: one that no readable text mentions is deleted. */
export const sealed = (field: Field<string>): Field<string> => ({ ...field, sealed: true })

/** A number or an amount from `min` to `max`, or empty: `ranged(whole('时长'), 1, 1440)`, `ranged(money('本金'), 0)`. */
export const ranged = <T extends number | null>(field: Field<T>, min: number, max = GREATEST): Field<T> => ({
  ...field,
  range: [min, max],
  read(value) {
    const stored = field.read(value)
    const number = field.show(stored)
    if (number !== null && number < min) throw new Refusal(`${field.label}不能小于${min}`)
    if (number !== null && number > max) throw new Refusal(`${field.label}不能大于${max}`)
    return stored
  },
})

/**
 * Can't be emptied, and must be given when the record is created, unless it has a default. A text of blanks counts as empty, the
 * number 0 doesn't.
 */
export function required<T>(field: Field<T>, complaint = `请${field.ref ? '选择' : '填写'}${field.label}`): Field<NonNullable<T>> {
  const isBlank = (stored: Stored) => !String(stored ?? '').trim() || (!!field.ref && !stored)
  return {
    ...(field as Field<NonNullable<T>>),
    required: isBlank(field.empty),
    read(value) {
      const stored = field.read(value)
      if (isBlank(stored)) throw new Refusal(complaint)
      return stored
    },
  }
}
