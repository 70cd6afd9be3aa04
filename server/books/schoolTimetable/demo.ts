import {
  COURSE_COLOURS,
  type Course,
  type CourseTable,
  type Schedule,
  coursesKey,
  placing,
  sectionsOf,
  slotsOf,
} from '../../../model/books/schoolTimetable'
import { type PhoneDemo, under } from '../../demo/phone'

const COURSES = [
  ['高等数学', '一教 201', '王老师', 0, 0, 'all'],
  ['大学英语', '外语楼 305', '陈老师', 0, 4, 'all'],
  ['线性代数', '二教 108', '李老师', 1, 2, 'all'],
  ['体育', '东操场', '赵老师', 1, 6, 'all'],
  ['程序设计', '机房 3', '周老师', 2, 0, 'all'],
  ['物理实验', '实验楼 402', '孙老师', 2, 4, 'odd'],
  ['大学物理', '一教 105', '孙老师', 3, 2, 'all'],
  ['电影赏析', '报告厅', '林老师', 3, 8, 'even'],
  ['中国近代史', '三教 210', '吴老师', 4, 0, 'all'],
] as const
const TERM_DAYS = 183

export const phoneDemo: PhoneDemo = ({ day, days }) => {
  const schedules = Array.from({ length: Math.ceil(days / TERM_DAYS) }, (_, term): Schedule => {
    const start = day(term * TERM_DAYS + 30)
    const name = `${start.slice(0, 4)} ${start.slice(5) < '07' ? '春' : '秋'}季学期`
    return { id: `term${term}`, name, startWeek: 1, createdAt: start }
  })
  const table: CourseTable = { schedules, times: sectionsOf({}) }
  for (const [term, { id }] of schedules.entries())
    table[coursesKey(id)] = COURSES.map(([name, location, teacher, weekday, first, weekMode], place): Course => ({
      id: `${id}-${place}`,
      name,
      location,
      teacher,
      color: COURSE_COLOURS[place % COURSE_COLOURS.length]!,
      weekMode,
      selectedWeeks: [],
      ...placing(slotsOf({ weekIndex: (weekday + term) % 5, first, last: first + 1 }), sectionsOf(table)),
    }))
  return under('courseTable_', table)
}
