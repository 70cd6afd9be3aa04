import { DAY_MINUTES, addDays, minuteOf, weekday } from '../../day'
import { fixed } from '../../decimal'
import {
  type RecordOf,
  choice,
  clock,
  colour,
  day,
  decimal,
  fitting,
  flag,
  moment,
  money,
  ranged,
  recordKind,
  required,
  text,
  wordless,
} from '../../fields'

export const SHIFT_COLOURS = ['#4A90E2', '#5BA8C8', '#6B7ED4', '#8B6ED4', '#E27A7A', '#E2A35A', '#5ABD7E', '#B0BEC5', '#F06292', '#26C6DA']
export const USUAL_COLOUR = '#4A90E2'
/** Every account has this shift, and nobody can change it. */
export const REST = { id: 1, name: '休息', color: '#B0BEC5' }
/** How many months a rule can fill at once. */
export const DURATIONS = [1, 2, 3, 6, 12]

const pay = { hours: ranged(decimal('工时'), 0, 1000), price: ranged(decimal('单价'), 0, 1_000_000), totalPrice: ranged(money('总价'), 0) }

export const workShift = recordKind('workShift', {
  name: required(text(50, '班次名称')),
  color: colour('班次颜色'),
  startTime: clock('开始时间'),
  endTime: clock('结束时间'),
  ...pay,
})

/** A cycle of shifts. `content` is the list of their ids in order: "2,2,3,1". */
export const workRule = recordKind('workRule', {
  name: required(text(50, '规则名称')),
  remark: text(200, '备注'),
  content: required(
    wordless(fitting(text(4000, '班次序列'), (content) => content.split(',').every((id) => /^\d{1,15}$/.test(id)))),
    '请添加班次序列',
  ),
})

/** What is scheduled for a day. `type` 0 is a shift, 1 is rest. */
export const workDay = recordKind('workDay', {
  day: required(day()),
  type: flag('类型', ['上班', '休息']),
  shiftId: required(choice('workShift', '班次')),
})

export const workHours = recordKind('workHours', {
  day: required(day()),
  shiftId: required(choice('workShift', '班次')),
  startTime: moment('开始时间'),
  endTime: moment('结束时间'),
  ...pay,
  remark: text(500, '备注'),
})

export type Shift = RecordOf<typeof workShift>
export type Rule = RecordOf<typeof workRule>
/** With the name and the colour of its shift, since the shift may have been deleted. */
export type Hours = RecordOf<typeof workHours> & { shiftName?: string; shiftColor?: string }
export type Segment = typeof REST

export interface DayRow {
  date: string
  /** 0 is a working day, 1 a weekend, 2 a public holiday. */
  type: 0 | 1 | 2
  typeDes: string
  data: (Pick<RecordOf<typeof workDay>, 'id' | 'revision' | 'type' | 'shiftId'> & { shiftName: string }) | null
  hours: Hours[]
  shiftColor: string | null
}

/** The scheduled days and the worked hours of a period, by the name of the shift. */
export interface ShiftCount {
  shiftWorkDayGroup: Record<string, { day: string; type: 0 | 1; shiftColor?: string }[]>
  shiftWorkHourGroup: Record<string, Hours[]>
}

export const isWeekend = (day: string) => weekday(day) % 6 === 0
export const isBuiltIn = ({ userId }: Pick<Rule, 'userId'>) => userId <= 0
export const colourOf = (shift?: { color: string }) => shift?.color || USUAL_COLOUR
export const ownShifts = (shifts: readonly Shift[] = []) => shifts.filter(({ name }) => name !== REST.name)

/** The shifts of a rule in order, without the deleted ones. */
export function cycleOf(content: string, shifts: readonly Shift[]): Segment[] {
  const known = new Map<number, Segment>([REST, ...ownShifts(shifts)].map((shift) => [shift.id, shift]))
  return content.split(',').flatMap((id) => known.get(Number(id)) ?? [])
}
/** The hint for the user if some of a rule's shifts have been deleted. */
export function goneText(content: string, shifts: readonly Shift[]): string {
  const [days, left] = [content.split(',').length, cycleOf(content, shifts).length]
  return content && left < days ? `原来的${days}天里，有${days - left}天的班次已删除${left ? `，现在每${left}天一轮` : ''}` : ''
}
export const contentOf = (cycle: readonly Segment[]) => cycle.map(({ id }) => id).join(',')

/** "09:30", for a time or a moment. */
const clockIn = (time: string) => time.slice(time.indexOf(' ') + 1).slice(0, 5)
export const spanText = ({ startTime, endTime }: Pick<Shift, 'startTime' | 'endTime'>) =>
  startTime || endTime ? `${clockIn(startTime)} - ${clockIn(endTime)}` : ''

/** If the end is before the start, it is on the next day. */
export const hoursBetween = (start: string, end: string) =>
  Number((((minuteOf(end) - minuteOf(start) + DAY_MINUTES) % DAY_MINUTES) / 60).toFixed(1))
export const momentsOf = (day: string, start: string, end: string) => ({
  startTime: start && `${day} ${start}:00`,
  endTime: end && `${end < start ? addDays(day, 1) : day} ${end}:00`,
})

/** What the user has typed into the form for a shift or a day's work. */
export interface Work {
  startTime: string
  endTime: string
  hours: string
  price: string
  totalPrice: string
}
const typed = (number: unknown) => (Number(number) ? String(number) : '')
export const workOf = (work: Partial<Pick<Shift, keyof Work>>): Work => ({
  startTime: clockIn(work.startTime ?? ''),
  endTime: clockIn(work.endTime ?? ''),
  hours: typed(work.hours),
  price: typed(work.price),
  totalPrice: typed(work.totalPrice),
})

/** If the hours or the price are changed, the total is calculated again, even if the user had entered it. */
export function totalFrom({ hours, price }: Pick<Work, 'hours' | 'price'>): Partial<Work> {
  const pay = Number(hours) * Number(price)
  return Number(hours) > 0 && pay > 0 ? { totalPrice: fixed(pay, 2) } : {}
}
/** If the times are changed, so are the hours. */
export const hoursFrom = ({ startTime, endTime }: Pick<Work, 'startTime' | 'endTime'>): Partial<Work> =>
  startTime && endTime ? { hours: hoursBetween(startTime, endTime).toFixed(1) } : {}
const workFrom = (shift: Partial<Shift>): Partial<Work> => Object.fromEntries(Object.entries(workOf(shift)).filter(([, value]) => value))
const isAlike = (one = '', other = '') => one === other || Number(one) === Number(other)
/** The work after the user has chosen another shift. The values of the previous shift are replaced, and what was typed stays. */
export function workUnder(shift: Partial<Shift>, work: Work, before: Partial<Shift> = {}): Work {
  const brought = Object.entries(workFrom(before)).filter(([name, value]) => isAlike(work[name as keyof Work], value))
  const kept = { ...work, ...Object.fromEntries(brought.map(([name]) => [name, ''])) }
  // What was calculated from these values is replaced, too.
  if (isAlike(hoursFrom(work).hours, work.hours)) kept.hours = hoursFrom(kept).hours ?? ''
  if (isAlike(totalFrom(work).totalPrice, work.totalPrice)) kept.totalPrice = totalFrom(kept).totalPrice ?? ''
  const now = { ...kept, ...workFrom(shift) }
  return { ...now, ...totalFrom(now) }
}

declare module '../../kinds' {
  interface Views {
    workHours: Hours
  }
  interface Requests {
    listWorkHours: ListRequest<'workHours'> & { queryMonth?: string }
    listWorkDay: { userId?: Id; queryMonth: string }
    listWorkDayCalculate: { day: string; ruleId: number; duration: number }
    listWorkDayCount: { userId?: Id; queryType: number; queryTime: string }
  }
  interface Answers {
    listWorkDay: DayRow[]
    listWorkDayCount: ShiftCount
  }
}
