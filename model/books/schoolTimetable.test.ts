import { expect, test } from 'vitest'
import {
  type Course,
  type CourseTable,
  type SectionDraft,
  blocksOf,
  clashOf,
  courseAt,
  hasSchedules,
  placing,
  schedulesOf,
  sectionsOf,
  selectedTimeText,
  termWeek,
  selectedWeekText,
  withSections,
} from './schoolTimetable'

const sections = sectionsOf({})
/** A cell is its day and its lesson, both starting at 0: "02" is the third lesson on Monday. */
const slots = (cells: string) => cells.split(' ').map(([day, section]) => ({ weekIndex: +day!, timeIndex: +section! }))
const course = (name: string, cells: string, weekMode = 'all', selectedWeeks: number[] = []): Course => ({
  id: name,
  name,
  color: '',
  weekMode,
  selectedWeeks,
  ...placing(slots(cells), sections),
})
const drawn = (courses: Course[], week = 1, rows = sections) =>
  blocksOf(courses, rows, week).map((b) => `${b.course.name} ${b.weekIndex}:${b.first}-${b.last} ${b.startTime}-${b.endTime}`)

test.each([
  ['all', [], '全部周', [1, 2, 3, 4]],
  ['odd', [2], '单周', [1, 3]],
  ['even', [], '双周', [2, 4]],
  ['custom', [1, 4], '第1、4周', [1, 4]],
  ['custom', [], '', []],
  ['other', [1], '', []],
])('a course of the weeks %s %j', (mode, chosen, text, weeks) => {
  const one = course('a', '00', mode, chosen)
  expect([selectedWeekText(one), [1, 2, 3, 4].filter((week) => drawn([one], week).length)]).toEqual([text, weeks])
})

test.each([
  ['01 00', '周一 第1-2节', ['a 0:0-1 8:10-9:45']],
  ['60 20', '周三 第1-1节、周日 第1-1节', ['a 2:0-0 8:10-8:55', 'a 6:0-0 8:10-8:55']],
  ['00 02 03', '周一 第1-1节、周一 第3-4节', ['a 0:0-0 8:10-8:55', 'a 0:2-3 10:15-11:50']],
])('a course on %s is only drawn in these cells', (cells, text, blocks) => {
  expect([selectedTimeText(slots(cells)), drawn([course('a', cells)])]).toEqual([text, blocks])
})

test('a cell with two courses opens the one that is drawn there', () => {
  const courses = [course('odd', '00 01', 'odd'), course('even', '00', 'even'), course('all', '01 02')]
  const opened = (week: number) => slots('00 01 02 03').map((slot) => courseAt(courses, slot, week)?.name)
  expect(drawn(courses)).toEqual(['odd 0:0-1 8:10-9:45', 'all 0:2-2 10:15-11:00'])
  expect(opened(1)).toEqual(['odd', 'odd', 'all', undefined])
  expect(opened(2)).toEqual(['even', 'all', 'all', undefined])
  expect(courseAt(courses.slice(0, 1), slots('00')[0]!, 2)?.name).toBe('odd')
})

test.each([
  ['odd', 'even', false],
  ['odd', 'all', true],
  ['custom', 'even', true],
  ['custom', 'odd', false],
])('a course of %s weeks beside one of %s weeks in the same cell: refused %s', (mode, otherMode, isRefused) => {
  const courses = [course('a', '00 01', mode, [2]), course('b', '01 02', otherMode), course('c', '03')]
  expect([clashOf(courses[0]!, courses)?.name, clashOf(courses[2]!, courses)]).toEqual([isRefused ? 'b' : undefined, undefined])
})

test('a course moves with its lessons, but keeps times that were typed for it', () => {
  const [first] = schedulesOf({ schedules: [] }, '2026-09-01')
  const typed = { ...course('b', '20 21'), endTime: '9:30' }
  const table: CourseTable = { schedules: [first!], courses_default: [course('a', '00 01'), typed] }
  const draft = sections.map((section, i) => (i < 2 ? { startTime: `${9 + i}:10`, endTime: `${9 + i}:55` } : section))
  const { times, courses_default } = withSections(table, draft)
  expect(drawn(courses_default!, 1, times)).toEqual(['a 0:0-1 9:10-10:55', 'b 2:0-1 9:10-9:30'])
})

test('when lessons are removed, the courses of all timetables stay in their own lessons', () => {
  const [first] = schedulesOf({ schedules: [] }, '2026-09-01')
  const table: CourseTable = {
    schedules: [first!, { ...first!, id: '2' }],
    courses_default: [course('a', '02 03')],
    courses_2: [course('b', '49')],
  }
  const draft: SectionDraft[] = [...sections, { startTime: '21:00', endTime: '21:45' }, { startTime: '22:00', endTime: ' ' }]
  for (const place of [0, 9]) draft[place] = { ...sections[place]!, isRemoved: true }
  draft[5] = { startTime: '', endTime: '16:05' }

  const { times, courses_default, courses_2 } = withSections(table, draft)
  expect(times!.map(({ startTime }) => startTime).join(' ')).toBe('9:00 10:15 11:05 14:30 16:25 17:15 19:10 20:00 21:00')
  expect(drawn([...courses_default!, ...courses_2!], 1, times)).toEqual(['a 0:1-2 10:15-11:50', 'b 4:7-7 20:00-20:45'])
})

test.each([
  [3, '2026-09-13', '2026-09-13', 3],
  [3, '2026-09-13', '2026-09-14', 4],
  [1, '2026-09-02', '2026-12-27', 17],
  [18, '2026-09-02', '2026-12-27', 20],
])('a term that was in week %i on %s is on %s in week %i', (startWeek, createdAt, day, week) =>
  expect(termWeek({ id: '', name: '', startWeek, createdAt }, day)).toBe(week),
)

test('a timetable that was stored with a moment keeps the day on which it was set', () => {
  const moments = [new Date(2026, 8, 13, 23, 30).toISOString(), new Date(2026, 8, 14, 0, 30).toISOString(), '2026-09-15', 'unknown']
  const stored = moments.map((createdAt) => ({ id: createdAt, name: '', startWeek: 3, createdAt }))
  const schedules = schedulesOf({ schedules: stored }, '2026-10-01')
  expect(schedules.map(({ createdAt }) => createdAt)).toEqual(['2026-09-13', '2026-09-14', '2026-09-15', '2026-10-01'])
  expect([{}, { schedules: stored }, { schedules }].map(hasSchedules)).toEqual([false, false, true])
})
