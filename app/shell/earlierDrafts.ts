import { newRequestId } from '@/utils/requestNames'
import type { Draft, DraftKey } from './drafts'

/* Texts that the version before has left unsent, in today's form. */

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
