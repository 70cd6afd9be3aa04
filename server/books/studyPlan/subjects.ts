import type { Task } from '../../../model/books/studyPlan'
import type { Reading } from '../../call'

/** Tells the subject of each of these tasks. A deleted one keeps its name and colour. */
export function subjectsFor(call: Reading, tasks: readonly Task[]) {
  const ids = new Set(tasks.map(({ type }) => type).filter(Boolean))
  const subjects = new Map([...ids].map((id) => [id, call.house.kind('type').read(call, id)]))
  return ({ type }: Task) => subjects.get(type)
}

/** Heads the minutes of tasks that have no subject. */
export const NO_SUBJECT = '未分类'
