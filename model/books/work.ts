import { isClock } from '../day'
import { inPlaceOf } from '../newId'
import { type Shape, type Shaped, is } from '../shape'

/* The roster: who works which shift on which day. It is only stored on the phone. */

const id = is.number(0, Number.MAX_SAFE_INTEGER)
const person = is.object({ id, name: is.text(), role: is.optional(is.text()), avatarColor: is.text() })
const shift = is.object({ id, name: is.text(), type: is.text(), color: is.text(), startTime: is.text(), endTime: is.text() })
/** A person's shift on a day, as the calendar saves it. */
const dayEntry = is.object({ userId: id, date: is.day, shiftId: id })
/**
 * The shift of a named employee, as the editor saves it. These entries are in the same list, but have nothing to do with the
 * others.
 */
const staffEntry = is.object({
  id,
  date: is.day,
  staffName: is.text(),
  department: is.text(),
  shiftType: is.whole(1, 4),
  startTime: is.text(),
  endTime: is.text(),
})

export type Person = Shaped<typeof person>
export type Shift = Shaped<typeof shift>
type DayEntry = Shaped<typeof dayEntry>
export type StaffEntry = Shaped<typeof staffEntry>
export type Entry = DayEntry | StaffEntry

export interface Roster {
  users: Person[]
  shifts: Shift[]
  schedules: Entry[]
}
export const ROSTER_SHAPES: Record<string, Shape<unknown>> = {
  users: is.list(person, Infinity),
  shifts: is.list(shift, Infinity),
  schedules: is.list(is.either(dayEntry, staffEntry), Infinity),
}

/** Each of these lists is shown until the user has stored one. */
export const SAMPLE_ROSTER: Roster = {
  users: [
    { id: 1, name: '张三', role: '管理员', avatarColor: '#4cd964' },
    { id: 2, name: '李四', role: '员工', avatarColor: '#ff9500' },
    { id: 3, name: '王五', role: '员工', avatarColor: '#5856d6' },
  ],
  shifts: [
    { id: 1, name: '白班', type: 'day', color: '#4cd964', startTime: '08:00', endTime: '16:00' },
    { id: 2, name: '夜班', type: 'night', color: '#5856d6', startTime: '00:00', endTime: '08:00' },
    { id: 3, name: '早班', type: 'morning', color: '#ff9500', startTime: '06:00', endTime: '14:00' },
    { id: 4, name: '休息', type: 'rest', color: '#34aadc', startTime: '', endTime: '' },
    { id: 5, name: '中班', type: 'afternoon', color: '#ff2d55', startTime: '14:00', endTime: '22:00' },
    { id: 6, name: '值班', type: 'oncall', color: '#007aff', startTime: '18:00', endTime: '24:00' },
  ],
  schedules: [],
}

export const AVATAR_COLOURS = ['#4cd964', '#ff9500', '#5856d6', '#007aff', '#ff2d55', '#34aadc', '#af52de', '#ffcc00']
export const SHIFT_COLOURS = [...AVATAR_COLOURS, '#8e8e93', '#5ac8fa', '#ff7043']

/** On the calendar, the types of the sample shifts have fixed colours. Other types have the colour of their shift. */
export const fillOf = ({ type, color }: Shift) => SAMPLE_ROSTER.shifts.find((sample) => sample.type === type)?.color ?? color

export function shiftComplaint({ name, type, startTime, endTime }: Omit<Shift, 'id'>): string | undefined {
  const isWrong = (time: string) => time && !(time.length === 5 && isClock(time))
  if (!name.trim()) return '请输入班次名称'
  if (!type.trim()) return '请输入班次类型标识'
  if (isWrong(startTime)) return '开始时间格式错误'
  if (isWrong(endTime)) return '结束时间格式错误'
}

const isDayEntry = (entry: Entry): entry is DayEntry => 'userId' in entry
const isOf = (entry: Entry, userId: number): entry is DayEntry => isDayEntry(entry) && entry.userId === userId

/** A person's shifts by day. */
export function shiftsOf({ shifts, schedules }: Roster, userId: number): Map<string, Shift | undefined> {
  const shiftOf = ({ shiftId }: DayEntry) => shifts.find(({ id }) => id === shiftId)
  const own = schedules.filter((entry) => isOf(entry, userId))
  return new Map(own.map((entry) => [entry.date, shiftOf(entry)]))
}

/** Without a shift, the day is cleared. */
export function withDay(entries: Entry[], userId: number, date: string, shiftId?: number): Entry[] {
  const isIt = (entry: Entry) => isOf(entry, userId) && entry.date === date
  if (shiftId === undefined) return entries.filter((entry) => !isIt(entry))
  return inPlaceOf(entries, entries.find(isIt), { userId, date, shiftId })
}

export const withoutPerson = ({ users, schedules }: Roster, userId: number) => ({
  users: users.filter(({ id }) => id !== userId),
  schedules: schedules.filter((entry) => !isOf(entry, userId)),
})

export const isInUse = ({ schedules }: Roster, shiftId: number) => schedules.some((entry) => isDayEntry(entry) && entry.shiftId === shiftId)

export const idOf = (row: object) => ('id' in row ? Number(row.id) : undefined)

/**
 * Replaces the row with the same id, or adds the row at the end. The id 0 gets a new one, which is the time or the next number
 * after all ids.
 */
export function withRow<T extends object>(rows: T[], row: T & { id: number }, now: Date): T[] {
  const old = rows.find((other) => idOf(other) === row.id)
  const nextId = () => Math.max(+now, ...rows.map((other) => (idOf(other) ?? 0) + 1))
  return inPlaceOf(rows, old, { ...row, id: row.id || nextId() })
}
