import { channelsOf, colourNames } from '@model/colour'
import type { Editable } from '@model/editable'
import type { Field } from '@model/fields'
import { nameOf } from '@/utils/api'
import type { Clash } from './merge'

/** The word that a form shows for the value. Undefined if it shows a picture instead. */
async function wordOf(field: Field | undefined, value: unknown, values: Clash['here']): Promise<string | undefined> {
  if (field?.says) return field.says(value, values)
  if (field?.ref) return Number(value) ? nameOf(field.ref, Number(value)) : ''
  if (typeof value === 'object' && value) return undefined
  const text = String(value ?? '')
  return channelsOf(text) ? colourNames([text])[0] : text
}

const LONGEST = 24
/** Quotes a long text from where it begins to differ from the other one. */
function quoted(word: string, otherWord: string) {
  const [text, other] = [[...word], [...otherWord]]
  if (!text.length) return '空'
  const differing = text.findIndex((letter, i) => letter !== other[i])
  const from = text.length > LONGEST ? Math.max(0, (differing < 0 ? text.length : differing) - LONGEST / 2) : 0
  const shown = text.slice(from, from + LONGEST).join('')
  return `“${from ? '…' : ''}${shown}${text.length > from + LONGEST ? '…' : ''}”`
}

/** What was changed here and on another device, in the words of the form, with a line for each field. */
export async function clashWords({ fields }: Editable, { names, here, there }: Clash): Promise<string> {
  const lines = names.map(async (name) => {
    const [mine, theirs] = await Promise.all([here, there].map((values) => wordOf(fields[name], values[name], values)))
    if (mine === undefined || theirs === undefined || mine === theirs) return ''
    return `${fields[name]!.label}：这里${quoted(mine, theirs)}，那边${quoted(theirs, mine)}`
  })
  const changed = names.find((name) => here[name] !== there[name]) ?? names[0]!
  return (await Promise.all(lines)).filter(Boolean).join('\n') || `${fields[changed]?.label ?? '内容'}也在那边改过`
}
