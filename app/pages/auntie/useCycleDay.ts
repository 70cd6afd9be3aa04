import { type CycleDay, bareDay, temperatureComplaint } from '@model/books/auntie'
import { type Ref, computed, shallowRef, watch } from 'vue'
import type { Keys } from '@/shell/keys'
import { toast } from '@/shell/notice'
import { signedInUser, storage } from '@/shell/storage'
import { useScreen } from '@/use/useScreen'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

type Unsent = Keys['cycle_unsent_0']
type Entries = Required<Omit<Unsent[string], 'was'>>

const keyOf = () => `cycle_unsent_${signedInUser()?.id ?? 0}` as const
/** After a reset, nothing may bring a day back. */
export const dropUnsentDays = () => storage.removeSync(keyOf())

/**
 * The record of the chosen day. What is entered stays on the phone until the server has it, and is sent when
 * another day is chosen and when the screen is left. The two period marks are sent at once.
 */
export function useCycleDay(day: Ref<string>, marked: () => unknown) {
  const { onShow, onLeave } = useScreen()
  const unsent = shallowRef<Unsent>({})
  // Another screen may have dropped them.
  const recall = () => (unsent.value = storage.getSync(keyOf()) ?? {})
  onShow(recall)
  function keep(time: string, entries?: Unsent[string]) {
    const { [time]: _, ...others } = unsent.value
    unsent.value = entries ? { ...others, [time]: entries } : others
    storage.setSync(keyOf(), unsent.value)
  }

  // One request after the other: a read never overtakes a write.
  let last: Promise<unknown> = Promise.resolve()
  const inTurn = <T>(step: () => Promise<T>) => (last = last.then(step, step)) as Promise<T>

  const page = useUserPage((user) => {
    const time = day.value
    return inTurn(async () => {
      recall()
      await sendUnsent()
      const reply = await $api.detailMenstrualRecords({ userId: user.id, day: time })
      return { ...reply, data: { offersEnd: !!reply.data?.goMenstrual, record: reply.data?.menstrualRecord ?? bareDay(time) } }
    })
  })
  watch(day, page.retry)
  onLeave(() => void inTurn(sendUnsent))
  const loaded = (time: string) => (page.data.value?.record.time === time ? page.data.value : undefined)

  async function send(time: string, fields: Partial<CycleDay>) {
    const reply = await $api.updateMenstrualRecords({ ...fields, time })
    const before = loaded(time)
    if (!isDone(reply)) toast(reply.msg || '保存失败')
    else if (before) page.data.value = { ...before, record: { ...before.record, ...fields } }
    return isDone(reply)
  }

  async function sendUnsent(): Promise<void> {
    for (const [time, entries] of Object.entries(unsent.value)) {
      const { temperature, ...others } = entries
      const complaint = temperatureComplaint(temperature ?? '')
      if (complaint) toast(complaint)
      const isSent = await send(time, {
        ...others,
        ...(temperature !== undefined && !complaint && { temperature: Number(temperature) }),
      })
      if (!isSent) return
      const now = unsent.value[time]
      if (now === entries) keep(time)
      else if (now && entries.remark !== undefined) keep(time, { ...now, was: { remark: entries.remark } })
    }
  }

  /** The mark that is on its way, with its day. */
  const turning = shallowRef<Partial<CycleDay>>()
  const record = computed(() => ({
    ...(loaded(day.value)?.record ?? bareDay(day.value)),
    ...(turning.value?.time === day.value && turning.value),
  }))
  const offersEnd = computed(() => !!loaded(day.value)?.offersEnd)

  async function mark(on: 0 | 1) {
    if (turning.value) return
    const time = day.value
    const fields = offersEnd.value ? { goMenstrual: on } : { isMenstrual: on }
    turning.value = { ...fields, time }
    const isSent = await inTurn(() => sendUnsent().then(() => send(time, fields)))
    turning.value = undefined
    if (isSent) await Promise.all([marked(), page.reload()])
  }

  const entries = computed<Entries>(() => ({
    ...record.value,
    temperature: String(record.value.temperature || ''),
    ...unsent.value[day.value],
  }))
  const entry = <N extends keyof Entries>(name: N) =>
    computed({
      get: () => entries.value[name],
      set(value) {
        // Another device may write a note on the day, too.
        const was = name === 'remark' && { was: { remark: record.value.remark } }
        keep(day.value, { ...was, ...unsent.value[day.value], [name]: value })
      },
    })

  return { page, record, offersEnd, mark, entry }
}
