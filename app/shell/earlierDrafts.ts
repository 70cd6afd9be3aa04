import { newRequestId } from '@/utils/requestIds'
import type { Draft, DraftKey } from './drafts'

/* Converts the unsent texts of the previous version. */

export const EARLIER = /^(diary|memo|address|expenseType|space|matter)_draft_(?:new_)?(\d+)/

interface EarlierDraft extends Record<string, unknown> {
  id?: number
  requestId?: string
  changed?: string[]
  base?: string
  isFinished?: boolean
  updatedAt: number
  dropped?: true
}

export function todaysForm(key: string, draft: EarlierDraft): { key: DraftKey; draft: Draft } | undefined {
  const [, kind, userId] = EARLIER.exec(key) ?? []
  const { id, requestId = newRequestId(), changed, base, isFinished, updatedAt, dropped, writingId: _, ...form } = draft
  if (!kind || dropped) return undefined
  const isChanged = (name: string) => !id || !changed || changed.includes(name)
  const unchanged = Object.fromEntries(Object.entries(form).filter(([name]) => !isChanged(name)))
  const filled = Object.fromEntries(Object.keys(form).map((name) => [name, isChanged(name) ? null : form[name]]))
  const record = id ? { ...unchanged, id, revision: Number(base) || undefined } : undefined
  const state = { form, filled, record, requestId, sent: [] }
  return { key: `draft_${Number(userId)}_${requestId}`, draft: { place: `${kind} ${id || 0}`, visit: '', updatedAt, isFinished, state } }
}

export const EARLIER_DAYS = /^(study|cycle)_unsent_(\d+)/

type Entries = Record<string, unknown> & { was?: Record<string, unknown> }
/**
 * Converts what was entered for days of a study plan (a list) or of the cycle (by day). Each entry also has the stored values, as
 * far as they matter.
 */
export function todaysDays(key: string, days: Entries[] | Record<string, Entries>): { key: DraftKey; draft: Draft }[] {
  const userId = Number(EARLIER_DAYS.exec(key)![2])
  const all = Array.isArray(days) ? days : Object.entries(days).map(([time, entries]): Entries => ({ time, ...entries }))
  return all.map(({ was, ...form }) => {
    const requestId = newRequestId()
    const about = { time: form.time, ...('planId' in form && { planId: form.planId }) }
    const filled = { ...Object.fromEntries(Object.keys(form).map((name) => [name, null])), ...was, ...about }
    const state = { form, filled, record: { id: 0, revision: 0 }, requestId, sent: [] }
    const place = 'planId' in form ? `planLog ${form.planId}/${form.time}` : `menstrualRecords ${form.time}`
    return { key: `draft_${userId}_${requestId}`, draft: { place, visit: '', updatedAt: Date.now(), isFinished: true, state } }
  })
}
