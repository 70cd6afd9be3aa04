import { isIdentifying } from '@model/address'

/* What one screen gives to another, and the little of it that outlasts a reload. */

export type Params = Record<string, string>
export type Values = Record<string, unknown>

/** Parameters are texts; absent ones don't travel. A record goes as JSON. */
function toParams(values: object): Params {
  const params: Params = {}
  for (const [name, value] of Object.entries(values))
    if (value !== undefined && value !== null) params[name] = typeof value === 'object' ? JSON.stringify(value) : String(value)
  return params
}

/** All that an address or a history entry may hold: short, plain values that say which screen this is. */
export const identifying = (values: object): Params =>
  Object.fromEntries(Object.entries(toParams(values)).filter(([name, text]) => isIdentifying(name) && /^[\w.:, -]{0,64}$/.test(text)))

/** A record, its JSON text, or that text URL-encoded. */
function readItem(item: unknown): Values {
  try {
    const record = typeof item === 'string' ? JSON.parse(item.startsWith('%') ? decodeURIComponent(item) : item) : item
    return record && typeof record === 'object' ? record : {}
  } catch {
    return {}
  }
}

/** A record comes field by field, or whole as `item`. `handed` is a copy of it in which each value keeps its type. */
export function handOver(values: object): { query: Params; handed: Values } {
  const { item, ...fields } = JSON.parse(JSON.stringify(values)) as Values
  const record = readItem(item)
  return { query: { ...identifying(record), ...toParams(values) }, handed: { ...fields, ...record } }
}

/** The values of a link from outside, where the text "null" means empty. */
export const linkValues = (search: string): Values =>
  Object.fromEntries([...new URLSearchParams(search)].map(([name, text]) => [name, text === 'null' ? null : text]))
