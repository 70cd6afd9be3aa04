import { aged } from '../../../model/books/growth'
import { round } from '../../../model/decimal'
import type { PhoneDemo } from '../../demo/phone'

/**
 * A child of at least five, who is measured each week. Before that there is a check-up each quarter, so that the charts have a
 * curve.
 */
export const phoneDemo: PhoneDemo = ({ day, days }) => {
  const born = Math.max(days, 1900)
  const records = []
  for (let ago = 2; ago < born; ago += ago < days ? 7 : 91) {
    const years = (born - ago) / 365
    const wobble = Math.sin(ago / 100) / 3
    records.push({
      id: born - ago,
      date: day(ago),
      height: round(50 + 26.5 * years ** 0.52 + wobble, 1),
      weight: round(3.3 + 3.5 * Math.sqrt(years) + 1.55 * years + wobble, 1),
      headCircumference: years < 5.1 ? round(34 + (18 * years) / (years + 0.55), 1) : null,
    })
  }
  return { growthBirthDate: day(born), growthRecords: aged(records, day(born)) }
}
