import { isIdentifying } from '@model/address'

/* What one screen passes to another, and the small part of it that survives a reload. */

export type Params = Record<string, string>
export type Values = Record<string, unknown>

/** Parameters are texts. Missing values are left out, and a record becomes JSON. */
function toParams(values: object): Params {
  const params: Params = {}
  for (const [name, value] of Object.entries(values))
    if (value !== undefined && value !== null) params[name] = typeof value === 'object' ? JSON.stringify(value) : String(value)
  return params
}

/** The only values that may appear in an address or in the history. They are short and plain, and say which screen it is. */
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

/** A record is passed field by field, or whole as `item`. `handed` is a copy in which each value keeps its type. */
export function handOver(values: object): { query: Params; handed: Values } {
  const { item, ...fields } = JSON.parse(JSON.stringify(values)) as Values
  const record = readItem(item)
  return { query: { ...identifying(record), ...toParams(values) }, handed: { ...fields, ...record } }
}

/** The values of a link from outside. The text "null" means that there is no value. */
export const linkValues = (search: string): Values =>
  Object.fromEntries([...new URLSearchParams(search)].map(([name, text]) => [name, text === 'null' ? null : text]))
