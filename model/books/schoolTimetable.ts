import { dayOf, daysBetween, fromMonday, isDay, mondayOf } from '../day'
import { clamp } from '../decimal'
import { type Shape, type Shaped, is } from '../shape'

/* Timetables for school weeks. They are only stored on the phone, and all of them share one list of lesson times. */

export const WEEKS = 20
/** The index is the `weekIndex`. */
export const WEEKDAYS = fromMonday.heads.map((char) => `周${char}`)
export const COURSE_COLOURS = ['#4cd964', '#ff9500', '#5856d6', '#34aadc', '#ff2d55', '#007aff', '#ab47bc'] as const
export const WEEK_MODES = [
  { value: 'all', text: '全部周' },
  { value: 'odd', text: '单周' },
  { value: 'even', text: '双周' },
  { value: 'custom', text: '自定义' },
] as const
export const weekRange = Array.from({ length: WEEKS }, (_, i) => ({ value: i + 1, text: `第${i + 1}周` }))

const text = is.text(Infinity)
/** `createdAt` is the day on which `startWeek` was set. Earlier versions stored the moment. */
const scheduleShape = is.object({ id: text, name: text, startWeek: is.whole(1, WEEKS), createdAt: text })
const sectionShape = is.object({ startTime: text, endTime: text })
const slotShape = is.object({ weekIndex: is.whole(0, 6), timeIndex: is.whole(0, Infinity) })
const courseShape = is.object({
  id: text,
  name: text,
  location: is.optional(text),
  teacher: is.optional(text),
  color: text,
  startTime: text,
  endTime: text,
  weekMode: text,
  selectedWeeks: is.list(is.whole(1, WEEKS)),
  /** The topmost cell comes first. */
  timeSlots: is.list(slotShape),
  duration: is.whole(0, Infinity),
})
export type Schedule = Shaped<typeof scheduleShape>
export type Section = Shaped<typeof sectionShape>
export type Slot = Shaped<typeof slotShape>
export type Course = Shaped<typeof courseShape>
export type Weeks = Pick<Course, 'weekMode' | 'selectedWeeks'>

/** Everything that is stored. The names are the ends of the storage keys. */
export interface CourseTable {
  schedules?: Schedule[]
  times?: Section[]
  [courses: `courses_${string}`]: Course[] | undefined
}
const ROW_SHAPES: Record<string, Shape<unknown>> = { schedules: scheduleShape, times: sectionShape }
export const isSoundPart = (name: string, value: unknown) => is.list(ROW_SHAPES[name] ?? courseShape, Infinity)(value)
export const coursesKey = (scheduleId: string) => `courses_${scheduleId}` as const

const DEFAULT_SECTIONS =
  '8:10-8:55 9:00-9:45 10:15-11:00 11:05-11:50 14:30-15:15 15:20-16:05 16:25-17:10 17:15-18:00 19:10-19:55 20:00-20:45'
    .split(' ')
    .map((times): Section => ({ startTime: times.split('-')[0]!, endTime: times.split('-')[1]! }))
export const sectionsOf = ({ times }: CourseTable) => (times?.length ? times : DEFAULT_SECTIONS)

/** The week of the term to which the day belongs, counted from `startWeek` and the day on which that was set. */
export const termWeek = ({ startWeek, createdAt }: Schedule, day: string): number =>
  clamp(startWeek + daysBetween(mondayOf(createdAt), mondayOf(day)) / 7, 1, WEEKS)

/**
 * Whether there is a timetable, and each has its day. Otherwise store those of `schedulesOf`, because the day of a moment is
 * another one when the phone is abroad.
 */
export const hasSchedules = ({ schedules = [] }: CourseTable) =>
  schedules.length > 0 && schedules.every(({ createdAt }) => isDay(createdAt))

/** There is always a timetable that new courses can be added to. */
export function schedulesOf({ schedules }: CourseTable, today: string): Schedule[] {
  if (!schedules?.length) return [{ id: 'default', name: '我的课表', startWeek: 1, createdAt: today }]
  const dayIn = (text: string) => [text, dayOf(new Date(text))].find(isDay) ?? today
  return schedules.map((schedule) => ({ ...schedule, createdAt: dayIn(schedule.createdAt) }))
}

export const runsInWeek = ({ weekMode, selectedWeeks }: Weeks, week: number) =>
  ({ all: true, odd: week % 2 === 1, even: week % 2 === 0, custom: selectedWeeks.includes(week) })[weekMode] ?? false

export function selectedWeekText({ weekMode, selectedWeeks }: Weeks): string {
  if (weekMode === 'custom') return selectedWeeks.length ? `第${selectedWeeks.join('、')}周` : ''
  return WEEK_MODES.find(({ value }) => value === weekMode)?.text ?? ''
}

export const isSameSlot = (a: Slot, b: Slot) => a.weekIndex === b.weekIndex && a.timeIndex === b.timeIndex

/** The course that a tap on a cell opens: the one that is drawn there, or else one from another week. */
export function courseAt(courses: readonly Course[], slot: Slot, week: number): Course | undefined {
  const owners = courses.filter(({ timeSlots }) => timeSlots.some((own) => isSameSlot(own, slot)))
  return owners.find((course) => runsInWeek(course, week)) ?? owners[0]
}

/** Lessons that follow each other on the same day. */
interface Run {
  weekIndex: number
  first: number
  last: number
}
export function runsOf(slots: readonly Slot[]): Run[] {
  const runs: Run[] = []
  for (const { weekIndex, timeIndex } of [...slots].sort((a, b) => a.weekIndex - b.weekIndex || a.timeIndex - b.timeIndex)) {
    const above = runs.at(-1)
    if (above?.weekIndex === weekIndex && above.last === timeIndex - 1) above.last = timeIndex
    else runs.push({ weekIndex, first: timeIndex, last: timeIndex })
  }
  return runs
}
export const slotsOf = ({ weekIndex, first, last }: Run): Slot[] =>
  Array.from({ length: last - first + 1 }, (_, i) => ({ weekIndex, timeIndex: first + i }))

export const selectedTimeText = (slots: readonly Slot[]) =>
  runsOf(slots)
    .map(({ weekIndex, first, last }) => `${WEEKDAYS[weekIndex]} 第${first + 1}-${last + 1}节`)
    .join('、')

/** What a course gets from the cells that it is put into. */
export function placing(slots: readonly Slot[], sections: readonly Section[]) {
  const timeSlots = [...slots].sort((a, b) => a.timeIndex - b.timeIndex)
  const [first, last] = [timeSlots[0], timeSlots.at(-1)].map((slot) => slot && sections[slot.timeIndex])
  return { timeSlots, duration: timeSlots.length, startTime: first?.startTime ?? '', endTime: last?.endTime ?? '' }
}

/** The course that is already in one of these cells in the same week. One of the two would be hidden. */
export function clashOf(course: Omit<Course, 'color'>, courses: readonly Course[]) {
  const sharesSlot = ({ timeSlots }: Course) => timeSlots.some((slot) => course.timeSlots.some((own) => isSameSlot(own, slot)))
  const sharesWeek = (other: Course) => weekRange.some(({ value }) => runsInWeek(course, value) && runsInWeek(other, value))
  return courses.find((other) => other.id !== course.id && sharesSlot(other) && sharesWeek(other))
}

/**
 * What a week shows. If two courses are in the same cell, the earlier one is shown. A block that is only a part of its course
 * shows the times of its lessons.
 */
export function blocksOf(courses: readonly Course[], sections: readonly Section[], week: number) {
  const running = courses.filter((course) => runsInWeek(course, week))
  return running.flatMap((course) => {
    const [first, last] = [course.timeSlots[0]!, course.timeSlots.at(-1)!]
    const shown = course.timeSlots.filter((slot) => sections[slot.timeIndex] && courseAt(running, slot, week) === course)
    return runsOf(shown).map((run) => ({
      ...run,
      course,
      startTime: (run.first === first.timeIndex ? course : sections[run.first]!).startTime,
      endTime: (run.last === last.timeIndex ? course : sections[run.last]!).endTime,
    }))
  })
}

const courseKeys = ({ schedules = [] }: CourseTable) => schedules.map(({ id }) => coursesKey(id))

/** The lessons in which any timetable has a course. */
export function usedSections(table: CourseTable) {
  const courses = courseKeys(table).flatMap((key) => table[key] ?? [])
  const slots = courses.flatMap(({ timeSlots }) => timeSlots)
  return new Set(slots.map(({ timeIndex }) => timeIndex))
}

/**
 * A lesson time while the settings are edited. A removed one keeps its place, since courses refer to lessons by their position.
 */
export type SectionDraft = Section & { isRemoved?: boolean }
export const isComplete = ({ startTime, endTime }: Section) => !!(startTime.trim() && endTime.trim())

/**
 * Leaves out the removed and the incomplete lessons, and keeps every course in its own lesson. A lesson with a course always
 * stays. Courses get its new times, unless the user has typed other times for them.
 */
export function withSections(table: CourseTable, draft: readonly SectionDraft[]): CourseTable {
  const used = usedSections(table)
  const places = [...draft.keys()].filter((place) => used.has(place) || (!draft[place]!.isRemoved && isComplete(draft[place]!)))
  const newPlaces = new Map(places.map((place, i) => [place, i]))
  const before = sectionsOf(table)
  function timeOf(course: Course, field: 'startTime' | 'endTime') {
    const section = course.timeSlots.at(field === 'startTime' ? 0 : -1)?.timeIndex ?? -1
    return course[field] === before[section]?.[field] ? draft[section]![field] : course[field]
  }
  const fitted = (course: Course): Course => ({
    ...course,
    startTime: timeOf(course, 'startTime'),
    endTime: timeOf(course, 'endTime'),
    timeSlots: course.timeSlots.map((slot) => ({ ...slot, timeIndex: newPlaces.get(slot.timeIndex) ?? slot.timeIndex })),
  })
  const times = places.map((place) => ({ startTime: draft[place]!.startTime, endTime: draft[place]!.endTime }))
  const courses = courseKeys(table).map((key) => [key, table[key]?.map(fitted)])
  return { ...table, times, ...Object.fromEntries(courses) }
}
