import { type Summary, planLog } from '@model/books/studyPlan'
import type { SelfSaving } from '@/use/outbox'
import { $api } from '@/utils/api'

/** What was written about a day of a plan. */
export type SummaryText = Pick<Summary, 'planId' | 'time' | 'achieve' | 'reflect'>

export const summarySaving: SelfSaving<SummaryText> = {
  kind: planLog,
  isOnly: true,
  send: $api.updatePlanLog,
  unsent: '总结未保存，连上网络后会自动保存',
}
