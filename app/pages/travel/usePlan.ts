import { type EntryForm, daysOf, totalOf } from '@model/books/travel/plan'
import type { Entry, Trip } from '@model/books/travel/trip'
import { commaList } from '@model/commaList'
import type { Answer } from '@model/kinds'
import { GONE } from '@model/refusal'
import { type InjectionKey, computed, inject, provide, reactive, ref } from 'vue'
import { toast, toastDone } from '@/shell/notice'
import { keptOverReload } from '@/use/older'
import { useScreen } from '@/use/useScreen'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'

const planKey: InjectionKey<ReturnType<typeof openPlan>> = Symbol('plan')

/** The trip under edit, for all parts of its screen. */
export const usePlan = () => inject(planKey)!
export function providePlan() {
  const plan = openPlan()
  provide(planKey, plan)
  return plan
}

function openPlan() {
  const id = ref(Number(useScreen().query.id) || 0)
  /** What the server doesn't hold yet stands apart from what it answers, so no load takes it away. */
  const draft = keptOverReload(
    reactive({
      base: { name: '', startTime: '', endTime: '', startCity: '', endCity: '', peopleNum: '' },
      tab: 'overview',
      day: 0,
      remark: undefined as string | undefined,
      pictures: [] as string[],
      info: undefined as Pick<Trip, 'name' | 'startTime' | 'endTime'> | undefined,
      entry: undefined as EntryForm | undefined,
      /** The stored one that `entry` began with. */
      stored: undefined as Entry | undefined,
      /** Of packing rows, by their ids. */
      names: {} as Record<number, string>,
    }),
    // Once there is a trip, all else is written at once.
    ({ base, remark, pictures }) =>
      id.value
        ? pictures.length > 0 || (remark !== undefined && remark !== page.data.value?.travel.remark)
        : Object.values(base).some(Boolean),
  )

  let isBehind = false
  async function load(): Promise<Envelope<Answer<'detailsTravel'> | undefined>> {
    if (!id.value) return { code: 200, msg: '', data: undefined }
    const reply = await $api.detailsTravel({ id: id.value })
    // A plan that lacks what was just saved would lead to saving it again.
    if (isDone(reply)) isBehind = false
    else if (isBehind) page.state.value = 'loading'
    return reply
  }
  const page = useUserPage(load, 0)

  const trip = computed(() => page.data.value!.travel)
  const entries = computed(() => page.data.value!.travelDetails)
  const packing = computed(() => page.data.value?.travelItems ?? [])
  const days = computed(() => daysOf(trip.value, entries.value))

  let last: Promise<unknown> = Promise.resolve()
  /**
   * Writes go one after the other, and the trip is read anew after each: also one that failed may have been done, or
   * in part. Answers whether it succeeded.
   */
  function write(send: () => Promise<Envelope<unknown>>, failed: string | ((msg: string) => string), done?: string) {
    const turn = last.then(async () => {
      const reply = await send()
      isBehind ||= isDone(reply)
      if (reply.msg === GONE) toast(GONE)
      else if (!isDone(reply)) toast(typeof failed === 'string' ? failed : failed(reply.msg))
      else if (done) toastDone(done)
      await page.reload()
      return isDone(reply)
    })
    last = turn
    return turn
  }

  const busy = ref(false)
  /** The same for what a second tap must not do twice. */
  async function writeOnce(...how: Parameters<typeof write>) {
    if (busy.value) return false
    busy.value = true
    const isWritten = await write(...how)
    busy.value = false
    return isWritten
  }

  /** An emptied field gets its name back; one that couldn't be saved stays as typed. Answers whether none is left. */
  async function saveNames() {
    const saved = packing.value.map(async ({ id }) => {
      const name = draft.names[id]
      if (name?.trim() && !(await write(() => $api.updateTravelItem({ id, name }), '保存失败'))) return false
      if (draft.names[id] === name) delete draft.names[id]
      return true
    })
    return (await Promise.all(saved)).every(Boolean)
  }

  return {
    id,
    page,
    draft,
    trip,
    entries,
    packing,
    days,
    /** The day that the daily plan shows: the last, once the trip is too short for the chosen one. */
    chosenDay: computed(() => days.value[draft.day] ?? days.value.at(-1)!),
    total: computed(() => totalOf(...entries.value)),
    pictures: computed(() => [...new Set([...commaList(trip.value.images), ...draft.pictures])]),
    busy,
    write,
    writeOnce,
    saveNames,
    /** Once all writes so far have ended. */
    settled: () => last,
  }
}
