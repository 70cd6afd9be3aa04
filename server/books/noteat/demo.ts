import type { Mode, Preset, WeekHistory } from '../../../model/books/noteat'
import { readMoment, weekDays } from '../../../model/day'
import type { PhoneDemo } from '../../demo/phone'

/** This book only stores the current week, however long it has been used. */
export const phoneDemo: PhoneDemo = ({ day }) => ({
  selectedFastingMode: '16:8' satisfies Mode,
  selectedScheduleType: 'custom' satisfies Preset,
  customFastingStartTime: '10:30',
  fastingWeekHistory: {
    data: weekDays(day(0)).map((date, place) => (date > day(0) ? -1 : place === 2 ? 0 : 1)),
    date: readMoment(`${day(0)} 12:00:00`).toDateString(),
    mode: '16:8',
  } satisfies WeekHistory,
})
