import {
  DAILY,
  MONTHLY,
  type PlanItem,
  WEEKLY,
  type WholePlan,
  daysOf,
  planNow,
  sportPlan,
  sportPlanDetail,
} from '@model/books/sport/plans'
import { WEEK_CHARS, addMonthsToDay, weekday } from '@model/day'
import type { RecordKind } from '@model/fields'
import { GONE } from '@model/refusal'
import { numbered } from '@/shell/pickers'
import { bodyOf } from '@/use/older'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'

export const WEEK_CHOICES = numbered(WEEK_CHARS)

/** A plan or an item as it is typed. `written` is how the server has it, as far as this draft knows. */
interface Written {
  id?: number
  /** The name under which it was sent, until a reply has told its id. */
  requestId?: string
  written?: object
}
type ItemDraft = Written & Pick<PlanItem, 'sportId' | 'startTime' | 'endTime'> & { targetType: number; targetValue: string }
export type PlanDraft = Written &
  Pick<WholePlan, 'name' | 'startDate' | 'endDate' | 'repeatType' | 'remark'> & {
    repeatDays: number[]
    monthDay: string
    items: ItemDraft[]
    /** Ids, and the names of those whose reply got lost: the server may have them. */
    removedIds: (number | string)[]
  }

export const newItem = (sportId = 0): ItemDraft => ({ sportId, startTime: '08:00', endTime: '08:30', targetType: 0, targetValue: '' })

export function draftOf(shown: WholePlan | undefined, day: string, firstSport?: number): PlanDraft {
  const plan = shown && planNow(shown)
  const items = plan?.planDetailList.map(({ id, sportId, startTime, endTime, targetType, targetValue }) => ({
    id,
    sportId,
    startTime: startTime.slice(0, 5) || '08:00',
    endTime: endTime.slice(0, 5) || '08:30',
    targetType,
    targetValue: String(targetValue ?? ''),
  }))
  const draft: PlanDraft = {
    id: plan?.id,
    name: plan?.name ?? '',
    startDate: plan?.startDate ?? day,
    endDate: plan?.endDate ?? addMonthsToDay(day, 1),
    repeatType: plan?.repeatType ?? DAILY,
    repeatDays: !plan ? [weekday(day)] : plan.repeatType === WEEKLY ? daysOf(plan) : [],
    monthDay: String((plan?.repeatType === MONTHLY && daysOf(plan)[0]) || +day.slice(8)),
    remark: plan?.remark ?? '',
    items: items?.length ? items : [newItem(firstSport)],
    removedIds: [],
  }
  if (plan) draft.written = planOf(draft)
  for (const item of draft.items) if (item.id) item.written = itemOf(item)
  return draft
}

function planOf({ name, startDate, endDate, repeatType, remark, repeatDays, monthDay }: PlanDraft) {
  const repeatTime = ['', repeatDays.toSorted().join(), String(+monthDay)][repeatType]
  return { name: name.trim(), startDate, endDate, repeatType, repeatTime, remark }
}
const itemOf = ({ sportId, targetType, targetValue, startTime, endTime }: ItemDraft) => ({
  sportId,
  targetType: targetType as PlanItem['targetType'],
  targetValue,
  startTime,
  endTime,
})

const itemsOf = (draft: PlanDraft) => draft.items.filter(({ sportId }) => sportId)

export const complaintsOf = (draft: PlanDraft) => [
  !draft.name.trim() && '请输入计划名称',
  draft.endDate && draft.endDate < draft.startDate && '结束日期不能早于开始日期',
  !itemsOf(draft).length && '请至少添加一个运动项目',
  draft.repeatType === WEEKLY && !draft.repeatDays.length && '请至少选择一个重复星期',
  draft.repeatType === MONTHLY && !/^(0?[1-9]|[12]\d|3[01])$/.test(draft.monthDay) && '每月日期应为1至31日',
  itemsOf(draft).some(({ startTime, endTime, targetValue }) => endTime <= startTime || !(+targetValue > 0)) && '请检查项目时间和目标值',
]

/** Sends what has changed. Answers the reply only when the write has failed. */
async function write<B extends object>(kind: RecordKind, part: Written, body: B, send: (body: Partial<B>) => Promise<Envelope<number>>) {
  const { id } = part
  const sent = bodyOf(part, kind, id ? { id, ...part.written } : undefined, body)
  if (id && Object.keys(sent).length === 1) return
  const reply = await send(sent)
  if (!isDone(reply)) return reply
  Object.assign(part, { id: reply.data, written: body })
}

/**
 * The plan, then its items, one by one. The draft notes each step that is done, so that another try begins with the
 * very request that failed: the server knows that one again if only its reply was lost.
 */
export async function sendPlan(draft: PlanDraft): Promise<Envelope<unknown>> {
  const refusal = await write(sportPlan, draft, planOf(draft), $api.updateSportPlan)
  if (refusal) return { ...refusal, msg: refusal.msg || '计划保存失败' }

  const failed = { code: 500, msg: 'detail save failed', data: undefined }
  for (const [i, item] of itemsOf(draft).entries()) {
    const place = item.id ? {} : { planId: draft.id }
    const refusal = await write(sportPlanDetail, item, itemOf(item), (body) => $api.updateSportPlanDetail({ ...body, ...place }))
    if (!refusal) continue
    if (refusal.msg !== GONE || !item.id) return failed
    // Deleted on another device, and changed here: the user says which holds.
    Object.assign(item, { id: undefined, written: undefined })
    return { ...failed, msg: `项目${i + 1}已在别处删除，再次保存会重新添加` }
  }
  while (draft.removedIds.length) {
    const known = draft.removedIds[0]!
    const reply = await $api.deleteSportPlanDetail(typeof known === 'string' ? { requestId: known } : { id: known })
    // What another device has deleted, or what never arrived, is as gone as it should be.
    if (!isDone(reply) && reply.msg !== GONE) return failed
    draft.removedIds.shift()
  }
  return { code: 200, msg: '', data: undefined }
}
