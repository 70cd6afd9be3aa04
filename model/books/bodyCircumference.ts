import { fixed, round } from '../decimal'
import { type RecordOf, day, decimal, ranged, recordKind, required } from '../fields'

const centimetres = (label: string) => ranged(decimal(label), 0, 1000)

/** One measurement of up to seven girths. A day may have several. */
export const girth = recordKind('girth', {
  time: required(day()),
  upChest: centimetres('上胸围'),
  downChest: centimetres('下胸围'),
  waistline: centimetres('腰围'),
  hipline: centimetres('臀围'),
  upArm: centimetres('上臂围'),
  bigLeg: centimetres('大腿围'),
  smallLeg: centimetres('小腿围'),
})
export type Girth = RecordOf<typeof girth>

/** Where each girth is measured, in the order that all screens use. */
export const PLACES = {
  upChest: '胸部最高点',
  downChest: '胸部下缘',
  waistline: '腹部最细处',
  hipline: '臀部最宽处',
  upArm: '上臂中部',
  bigLeg: '大腿根部',
  smallLeg: '小腿最粗处',
}
export type Measure = keyof typeof PLACES
export const MEASURES = Object.keys(PLACES) as Measure[]
export const labelOf = (measure: Measure) => girth.fields[measure].label

type Measuring = Pick<Girth, 'time'> & Partial<Pick<Girth, Measure>>

/** Rounded to one decimal. 0 if it wasn't measured. */
const valueOf = (record: Measuring, measure: Measure) => round(record[measure] ?? 0, 1)

/* The functions below expect the records as the server lists them, newest first. */

/** The records that have this measure, oldest first. */
export const pointsOf = (records: readonly Measuring[], measure: Measure) =>
  records
    .map((record) => ({ time: record.time, value: valueOf(record, measure) }))
    .filter(({ value }) => value)
    .reverse()

export function summaryOf(records: readonly Measuring[], measure: Measure) {
  const values = pointsOf(records, measure).map(({ value }) => value)
  const latest = values.at(-1)
  if (!latest) return undefined
  return { count: values.length, latest, change: round(latest - values[0]!, 1), min: Math.min(...values), max: Math.max(...values) }
}

/** Each value with its change since the last record that has the same measure. Records without any values are left out. */
export function compareTableRows<R extends Measuring>(records: readonly R[]) {
  const before = new Map<Measure, number>()
  const rows = [...records].reverse().map((record) => {
    const cells = MEASURES.map((measure) => {
      const [value, older] = [valueOf(record, measure), before.get(measure)]
      if (value) before.set(measure, value)
      return { measure, value, change: value && older ? round(value - older, 1) : undefined }
    })
    return { ...record, cells }
  })
  return rows.filter(({ cells }) => cells.some(({ value }) => value)).reverse()
}

/** "+0.5", "-1.0", "0", or "-" if there is nothing to compare with. */
export function changeText(change?: number) {
  if (change === undefined) return '-'
  if (!change) return '0'
  return (change > 0 ? '+' : '') + fixed(change, 1)
}

declare module '../kinds' {
  interface Requests {
    listGirth: ListRequest<'girth'> & { queryYear?: string; queryMonth?: string }
  }
}
