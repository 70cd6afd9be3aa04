import { round } from '../decimal'

/** One measurement of the child. It is only stored on the phone. */
export interface GrowthRecord {
  id: number
  date: string
  /** The age on that date, in months. */
  age: number
  ageLabel: string
  height: number | null
  weight: number | null
  headCircumference: number | null
}

export const GROWTH_MEASURES = ['height', 'weight', 'headCircumference'] as const
export type GrowthMeasure = (typeof GROWTH_MEASURES)[number]

const monthsOf = (day: string) => +day.slice(0, 4) * 12 + +day.slice(5, 7)

/** In whole months, and never below 0. */
export const ageOn = (date: string, birth: string) =>
  Math.max(0, monthsOf(date) - monthsOf(birth) - (date.slice(8) < birth.slice(8) ? 1 : 0))
export const ageLabelOf = (age: number) => `${Math.floor(age / 12)}岁${age % 12}月`

/** The records as they are stored: with the ages, and oldest first. Records of the same date keep their order. */
export const aged = (records: readonly Omit<GrowthRecord, 'age' | 'ageLabel'>[], birth: string): GrowthRecord[] =>
  records
    .map((record) => {
      const age = ageOn(record.date, birth)
      return { ...record, age, ageLabel: ageLabelOf(age) }
    })
    .sort((a, b) => a.date.localeCompare(b.date))

/** The charts show each month from three to seven years. */
export const CHART_AGES = Array.from({ length: 49 }, (_, i) => 36 + i)

/**
 * The values at 3, 4, 5 … years, from the WHO growth standards and the 2007 reference. They are the average of boys and girls.
 * For the head, the standard ends at five years.
 */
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

/**
 * The percentile at each age of the charts. Between two years it is a straight line. It isn't rounded, since the line would then
 * have steps.
 */
export const generateStandardData = (measure: GrowthMeasure, percentile: 'P3' | 'P50' | 'P97') =>
  CHART_AGES.map((_, month) => {
    const years = STANDARD[measure][percentile]
    const [from, to] = [years[Math.floor(month / 12)], years[Math.ceil(month / 12)]]
    return from && to ? round(from + ((to - from) * (month % 12)) / 12, 3) : null
  })

/** The child's own value at each age of the charts. If a month has several, the last one is used. */
export function measuredValues(records: readonly GrowthRecord[], measure: GrowthMeasure) {
  const byAge = new Map(records.filter((record) => record[measure] !== null).map((record) => [record.age, record[measure]]))
  return CHART_AGES.map((age) => byAge.get(age) ?? null)
}
