import { isClock, isDay } from './day'

/*
 * The structure of a value, declared once. A shape checks what comes in, and gives the type.
 *
 *  const step = is.object({ name: is.text(50), minutes: is.optional(is.whole(0, 1440)) })
 *  type Step = Shaped<typeof step>
 *  steps: json(is.list(step), '步骤')        replies contain the list
 *  steps: jsonText(is.list(step), '步骤')    replies contain the list's JSON text
 */

export type Shape<T> = (value: unknown) => value is T
export type Shaped<S> = S extends Shape<infer T> ? T : never

type Shapes = Record<string, Shape<unknown>>
type Optional<S extends Shapes> = { [N in keyof S]: undefined extends Shaped<S[N]> ? N : never }[keyof S]
type Flat<T> = { [N in keyof T]: T[N] }
type ObjectOf<S extends Shapes> = Flat<{ [N in Exclude<keyof S, Optional<S>>]: Shaped<S[N]> } & { [N in Optional<S>]?: Shaped<S[N]> }>

const shape = <T>(fits: (value: unknown) => boolean) => fits as Shape<T>
const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && !!value && !Array.isArray(value)
const isPlain = (value: unknown) => typeof value !== 'object' || value === null
const textThat = (fits: (text: string) => boolean) => shape<string>((value) => typeof value === 'string' && (!value || fits(value)))
const number = (min: number, max: number) => shape<number>((value) => typeof value === 'number' && value >= min && value <= max)

/** An emoji counts as one character here. The app's text fields count it as several, so they never let more through. */
export function isWithin(text: string, max: number): boolean {
  let { length } = text
  if (length > 2 * max) return false
  // An array of the characters would take a second for the longest texts.
  const isSecondPart = (code: number) => code >= 0xdc00 && code <= 0xdfff
  for (let i = 0; length > max && i < text.length; i++) if (isSecondPart(text.charCodeAt(i))) length--
  return length <= max
}

export const is = {
  /** At most `max` characters. */
  text: (max = 2000) => textThat((text) => isWithin(text, max)),
  /** "2026-03-14" or "". */
  day: textThat(isDay),
  /** "09:30", "09:30:00" or "". */
  clock: textThat(isClock),
  number,
  whole: (min: number, max: number) => shape<number>((value) => Number.isInteger(value) && number(min, max)(value)),
  /** The text of a typed number, such as "12.5", or "". */
  numberText: (min: number, max: number) => textThat((text) => text.length <= 40 && number(min, max)(Number(text))),
  oneOf: <const V extends readonly (string | number | boolean | null)[]>(...values: V) =>
    shape<V[number]>((value) => values.includes(value as V[number])),
  either: <S extends readonly Shape<unknown>[]>(...shapes: S) => shape<Shaped<S[number]>>((value) => shapes.some((fits) => fits(value))),
  /** The name may be missing from the object. */
  optional: <T>(fits: Shape<T>) => shape<T | undefined>((value) => value === undefined || fits(value)),
  list: <T>(item: Shape<T>, most = 1000) =>
    shape<T[]>((value) => Array.isArray(value) && value.length <= most && value.every((one) => item(one))),
  /** There may be more names than the declared ones, but their values can't have a structure. */
  object<S extends Shapes>(shapes: S) {
    const names = Object.keys(shapes)
    return shape<ObjectOf<S>>(
      (value) =>
        isObject(value) &&
        names.every((name) => shapes[name]!(value[name])) &&
        Object.keys(value).every((name) => isPlain(value[name]) || Object.hasOwn(shapes, name)),
    )
  },
  /** Values whose names aren't known in advance, such as days. */
  map: <T>(key: Shape<string>, item: Shape<T>, most = 1000) =>
    shape<Record<string, T>>(
      (value) => isObject(value) && Object.keys(value).length <= most && Object.entries(value).every(([k, one]) => key(k) && item(one)),
    ),
  /** Nothing is checked. Only use this for what the server makes itself and no request can write. */
  trusted: <T>() => shape<T>(() => true),
}

const MOST_DEPTH = 16
const MOST_VALUES = 200_000

/** Whether a JSON text can be parsed quickly. Long texts can, but millions of small values take seconds. */
export function isModest(json: string): boolean {
  let [depth, values, isText] = [0, 0, false]
  for (let i = 0; i < json.length; i++) {
    const char = json[i]
    if (char === '"') isText = !isText
    else if (isText) i += char === '\\' ? 1 : 0
    else if (char === ']' || char === '}') depth--
    else if (char === '[' || char === '{' || char === ',') {
      if (char !== ',') depth++
      if (depth > MOST_DEPTH || ++values > MOST_VALUES) return false
    }
  }
  return true
}

/** The value in a JSON text. Undefined if the text can't be read or has another shape. */
export function readJson<T>(fits: Shape<T>, text: string): T | undefined {
  if (!isModest(text)) return undefined
  try {
    const value: unknown = JSON.parse(text)
    return fits(value) ? value : undefined
  } catch {
    return undefined
  }
}
