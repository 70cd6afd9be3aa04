import { round } from '../decimal'

/** One measuring of the child. It lives on the phone only. */
export interface GrowthRecord {
  id: number
  date: string
  /** In months, on that date. */
  age: number
  ageLabel: string
  height: number | null
  weight: number | null
  headCircumference: number | null
}

export const GROWTH_MEASURES = ['height', 'weight', 'headCircumference'] as const
export type GrowthMeasure = (typeof GROWTH_MEASURES)[number]

const monthsOf = (day: string) => +day.slice(0, 4) * 12 + +day.slice(5, 7)

/** Whole months, never below 0. */
export const ageOn = (date: string, birth: string) =>
  Math.max(0, monthsOf(date) - monthsOf(birth) - (date.slice(8) < birth.slice(8) ? 1 : 0))
export const ageLabelOf = (age: number) => `${Math.floor(age / 12)}岁${age % 12}月`

/** The records as they are kept: with their ages, oldest first, those of one date in the order in which they came. */
export const aged = (records: readonly Omit<GrowthRecord, 'age' | 'ageLabel'>[], birth: string): GrowthRecord[] =>
  records
    .map((record) => {
      const age = ageOn(record.date, birth)
      return { ...record, age, ageLabel: ageLabelOf(age) }
    })
    .sort((a, b) => a.date.localeCompare(b.date))

/** The ages that the charts show: each month from three to seven years. */
export const CHART_AGES = Array.from({ length: 49 }, (_, i) => 36 + i)

/** At 3, 4, 5 … years. WHO growth standards and 2007 reference, mean of boys and girls; the head's standard ends at five. */
const STANDARD = {
  height: {
    P3: [88.5, 95.0, 100.9, 106.1, 111.2],
    P50: [95.6, 103.0, 109.7, 115.5, 121.3],
    P97: [102.6, 111.0, 118.5, 125.0, 131.4],
  },
  weight: {
    P3: [11.2, 12.7, 14.1, 15.8, 17.5],
    P50: [14.1, 16.2, 18.3, 20.3, 22.6],
    P97: [17.9, 21.0, 24.1, 27.0, 30.4],
  },
  headCircumference: {
    P3: [46.3, 47.1, 47.6],
    P50: [49.0, 49.8, 50.3],
    P97: [51.7, 52.5, 53.1],
  },
}

/** A percentile for each of the chart's ages, straight between the years. Rounded to one decimal it would be drawn as stairs. */
export const generateStandardData = (measure: GrowthMeasure, percentile: 'P3' | 'P50' | 'P97') =>
  CHART_AGES.map((_, month) => {
    const years = STANDARD[measure][percentile]
    const [from, to] = [years[Math.floor(month / 12)], years[Math.ceil(month / 12)]]
    return from && to ? round(from + ((to - from) * (month % 12)) / 12, 3) : null
  })

/** The child's own value for each of the chart's ages: the last one measured in that month of its life. */
export function measuredValues(records: readonly GrowthRecord[], measure: GrowthMeasure) {
  const byAge = new Map(records.filter((record) => record[measure] !== null).map((record) => [record.age, record[measure]]))
  return CHART_AGES.map((age) => byAge.get(age) ?? null)
}
