import { isClock, isDay } from './day'

/*
 * The structure of a value, said once: a shape checks what comes in and gives its type.
 *
 *   const step = is.object({ name: is.text(50), minutes: is.optional(is.whole(0, 1440)) })
 *   type Step = Shaped<typeof step>
 *   steps: json(is.list(step), '步骤')        answered as a list
 *   steps: jsonText(is.list(step), '步骤')    answered as the text of that list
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

/** An emoji counts as one character; the app's fields, which count its parts, never let more through. */
export const isWithin = (text: string, max: number) => text.length <= max || (text.length <= 2 * max && [...text].length <= max)

export const is = {
  /** At most `max` characters. */
  text: (max = 2000) => textThat((text) => isWithin(text, max)),
  /** "2026-03-14" or "". */
  day: textThat(isDay),
  /** "09:30", "09:30:00" or "". */
  clock: textThat(isClock),
  number,
  whole: (min: number, max: number) => shape<number>((value) => Number.isInteger(value) && number(min, max)(value)),
  /** A number as it was typed: "12.5" or "". */
  numberText: (min: number, max: number) => textThat((text) => text.length <= 40 && number(min, max)(Number(text))),
  oneOf: <const V extends readonly (string | number | boolean | null)[]>(...values: V) =>
    shape<V[number]>((value) => values.includes(value as V[number])),
  either: <S extends readonly Shape<unknown>[]>(...shapes: S) => shape<Shaped<S[number]>>((value) => shapes.some((fits) => fits(value))),
  /** In an object, its name may be absent. */
  optional: <T>(fits: Shape<T>) => shape<T | undefined>((value) => value === undefined || fits(value)),
  list: <T>(item: Shape<T>, most = 1000) =>
    shape<T[]>((value) => Array.isArray(value) && value.length <= most && value.every((one) => item(one))),
  /** Further names may stand beside the declared ones, but hold no structure. */
  object<S extends Shapes>(shapes: S) {
    const names = Object.keys(shapes)
    return shape<ObjectOf<S>>(
      (value) =>
        isObject(value) &&
        names.every((name) => shapes[name]!(value[name])) &&
        Object.keys(value).every((name) => isPlain(value[name]) || Object.hasOwn(shapes, name)),
    )
  },
  /** Values by names that aren't known beforehand, such as days. */
  map: <T>(key: Shape<string>, item: Shape<T>, most = 1000) =>
    shape<Record<string, T>>(
      (value) => isObject(value) && Object.keys(value).length <= most && Object.entries(value).every(([k, one]) => key(k) && item(one)),
    ),
  /** Unchecked: only for what the server makes itself and no request can write. */
  trusted: <T>() => shape<T>(() => true),
}

const MOST_DEPTH = 16
const MOST_VALUES = 200_000

/** Whether a JSON text can be parsed in no time: that takes seconds for millions of small values, not for long texts. */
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

/** The value in a JSON text; undefined when the text can't be read or has another shape. */
export function readJson<T>(fits: Shape<T>, text: string): T | undefined {
  if (!isModest(text)) return undefined
  try {
    const value: unknown = JSON.parse(text)
    return fits(value) ? value : undefined
  } catch {
    return undefined
  }
}
