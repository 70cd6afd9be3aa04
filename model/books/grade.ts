import { average, clamp, sum } from '../decimal'
import { type RecordOf, belongsTo, day, decimal, jsonText, recordKind, required, rowWords, text, worded } from '../fields'
import { groupBy } from '../group'
import { type Shaped, is, readJson } from '../shape'

const MOST_POINTS = 9999
export const MOST_ENTRIES = 100

/** One subject of an exam. It stores the subject's name, because the subject may be deleted. */
const entry = is.object({
  id: is.whole(0, Number.MAX_SAFE_INTEGER),
  name: is.text(200),
  grade: is.numberText(0, MOST_POINTS),
  image: is.optional(is.text(500)),
})
const entries = is.list(entry, MOST_ENTRIES)
export type Entry = Shaped<typeof entry>

export const gradePerson = recordKind('gradePerson', { name: required(text(20, '姓名'), '请输入姓名') })
/** The user, who has no record in the list of persons. */
export const MYSELF = { id: 0, name: '我自己' }

export const grade = recordKind('grade', {
  personId: belongsTo('gradePerson', '人员'),
  name: required(text(50, '考试名称'), '请输入考试名称'),
  time: day('考试时间'),
  remark: text(200, '考试备注'),
  /** The total of all subjects. */
  score: decimal('总分'),
  subjects: worded(jsonText(entries, '科目成绩'), rowWords('name', 'grade')),
})
export type Exam = RecordOf<typeof grade>

export const entriesOf = (subjects = '') => readJson(entries, subjects) ?? []
const pointsOf = ({ grade }: Pick<Entry, 'grade'>) => Number(grade)
export const totalOf = (rows: readonly Entry[]) => sum(rows.map(pointsOf))
export const meanOf = (rows: readonly Entry[]) => average(rows.map(pointsOf))

export function gradeComplaint(typed: string) {
  if (!typed) return '请输入成绩'
  return /^\d{1,4}(\.\d{1,2})?$/.test(typed) ? '' : '请输入有效的成绩，最多两位小数'
}

export const LEVELS = [
  { from: 90, legend: '优秀 (≥90)', colour: '#7BA88E' },
  { from: 80, legend: '良好 (80-89)', colour: '#8B9DC3' },
  { from: 60, legend: '及格 (60-79)', colour: '#C9B88E' },
  { from: 0, legend: '不及格 (<60)', colour: '#C49A9A' },
] as const
/** Works for the grade in a subject and for the total of an exam. */
export const levelOf = (points: string | number | null) => LEVELS.find(({ from }) => Number(points) >= from) ?? LEVELS[3]

/** The first of the highest and the first of the lowest entries. Undefined if there are no entries. */
export function extremesOf(rows: readonly Entry[]) {
  let [best, weakest] = [rows[0], rows[0]]
  for (const row of rows) {
    if (pointsOf(row) > pointsOf(best!)) best = row
    if (pointsOf(row) < pointsOf(weakest!)) weakest = row
  }
  return { best, weakest }
}

/** The entries of all exams, grouped by the name of the subject. They keep their order. */
export function subjectsOf(exams: readonly Pick<Exam, 'name' | 'time' | 'subjects'>[]) {
  const all = exams.flatMap(({ name, time, subjects }) => entriesOf(subjects).map((row) => ({ ...row, time, bigName: name })))
  return [...groupBy(all, (row) => row.name)].map(([name, rows]) => {
    const { best, weakest } = extremesOf(rows)
    const [highest, lowest, mean] = [pointsOf(best!), pointsOf(weakest!), meanOf(rows)]
    // The rounded average may be outside a narrow range.
    const meanAt = highest === lowest ? 50 : clamp(((mean - lowest) * 100) / (highest - lowest), 0, 100)
    return { name, rows, highest, lowest, mean, meanAt }
  })
}
