import { type Roster, SAMPLE_ROSTER } from '../../../model/books/work'
import { type PhoneDemo, under } from '../../demo/phone'

/** The ids of two day shifts, a late one, a night shift and two days off. */
const ROTA = [1, 1, 5, 2, 4, 4]
const PLANNED_AHEAD = 14

export const phoneDemo: PhoneDemo = ({ day, days }) => {
  const users = SAMPLE_ROSTER.users.map((user, place) => ({ ...user, name: ['小满', '阿宁', '老周'][place]! }))
  const dates = Array.from({ length: days + PLANNED_AHEAD }, (_, i) => day(days - i))
  const schedules = users.flatMap(({ id }) => dates.map((date, i) => ({ userId: id, date, shiftId: ROTA[(i + 2 * id) % ROTA.length]! })))
  return under('roster:', { ...SAMPLE_ROSTER, users, schedules } satisfies Roster)
}
