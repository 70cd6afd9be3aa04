import type { Task } from '../../../model/books/studyPlan'
import type { Reading } from '../../call'

/** Returns a function that tells the subject of each task. A deleted subject still has its name and colour. */
export function subjectsFor(call: Reading, tasks: readonly Task[]) {
  const ids = new Set(tasks.map(({ type }) => type).filter(Boolean))
  const subjects = new Map([...ids].map((id) => [id, call.house.kind('type').read(call, id)]))
  return ({ type }: Task) => subjects.get(type)
}

/** The name for tasks without a subject. */
export const NO_SUBJECT = '未分类'
