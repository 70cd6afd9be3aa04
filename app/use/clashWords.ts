import type { Editable } from '@model/edit'
import type { Field } from '@model/fields'
import type { Clash } from './edit'

const LONGEST = 24
/** Numbers and words that stand for a choice, pictures and structures say nothing to the reader. */
const isReadable = (value: unknown, field?: Field) =>
  typeof value === 'string' ? !UNREADABLE.test(value) : (value === null || typeof value === 'number') && !!field && !field.isCode
const UNREADABLE = /^([a-z]+$|[a-z]*_|[[{#/]|https?:|\d+(,\d+)+$)/

/** Of a long text the part where it begins to differ from the other one. */
function quoted(value: unknown, other: unknown) {
  const [text, others] = [value, other].map((one) => [...String(one ?? '')]) as [string[], string[]]
  if (!text.length) return '空'
  const differing = text.findIndex((letter, i) => letter !== others[i])
  const from = text.length > LONGEST ? Math.max(0, (differing < 0 ? text.length : differing) - LONGEST / 2) : 0
  const shown = text.slice(from, from + LONGEST).join('')
  return `“${from ? '…' : ''}${shown}${text.length > from + LONGEST ? '…' : ''}”`
}

/** What the user reads of a value that was changed here and on another device. */
export function clashWords({ fields }: Editable, { names, here, there }: Clash) {
  const changed = names.filter((name) => here[name] !== there[name])
  const name = changed.find((name) => [here, there].every((values) => isReadable(values[name], fields[name])))
  const label = fields[name ?? changed[0]!]?.label ?? '内容'
  return name ? `${label}：这里${quoted(here[name], there[name])}，那边${quoted(there[name], here[name])}` : `${label}也在那边改过`
}
