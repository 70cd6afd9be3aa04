import { daysOf, totalOf } from '@model/books/travel/plan'
import { type Entry, type Trip, travel } from '@model/books/travel/trip'
import { commaList } from '@model/commaList'
import { formKind, shownAs } from '@model/editable'
import type { Answer } from '@model/kinds'
import { GONE } from '@model/refusal'
import { type InjectionKey, computed, inject, provide, reactive, ref, watch } from 'vue'
import { toast, toastDone } from '@/shell/notice'
import { useDraft } from '@/use/useDraft'
import { useForm } from '@/use/useForm'
import { useViewState } from '@/use/useViewState'
import { useScreen } from '@/use/useScreen'
import { useSheet } from '@/use/useSheet'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { type Envelope, isDone, replyWith } from '@/utils/requset'

/** A stored entry, or the first values of a new one. */
export type Begun = Pick<Entry, 'type' | 'day'> & Partial<Entry>

const planKey: InjectionKey<ReturnType<typeof openPlan>> = Symbol('plan')

/** The trip that is being edited, for all parts of its screen. */
export const usePlan = () => inject(planKey)!
export function providePlan() {
  const plan = openPlan()
  provide(planKey, plan)
  return plan
}

function openPlan() {
  const { query, asksWhile } = useScreen()
  const id = ref(Number(query.id) || 0)
  const view = useViewState(reactive({ tab: 'overview', day: 0 }))
  /** The names in the packing list that are being typed, by the ids of their rows. */
  const names = reactive<Record<number, string>>({})
  const namesDraft = useDraft({
    place: () => `travelItem ${id.value}`,
    isUnsaved: () => Object.keys(names).length > 0,
    state: () => ({ ...names }),
    restore: (typed) => void Object.assign(names, typed),
    asks: () => false,
    // The names are saved when the user leaves. The draft stays until that has succeeded.
    isSending: () => true,
  })
  void namesDraft.find()
  watch(names, namesDraft.change)
  // Names that were restored from a draft are shown, too.
  watch(
    () => Object.keys(names).length,
    (count, before) => count > before && (view.tab = 'items'),
  )

  let isBehind = false
  async function load(): Promise<Envelope<Answer<'detailsTravel'> | undefined>> {
    if (!id.value) return replyWith(undefined)
    const reply = await $api.detailsTravel({ id: id.value })
    // If the plan doesn't include what was just saved, the user might save it again.
    if (isDone(reply)) isBehind = false
    else if (isBehind) page.state.value = 'loading'
    return reply
  }
  const page = useUserPage(load, 0)

  /** The note of the trip and its new pictures are only saved with "完成". Everything else is saved at once. */
  const note = reactive({ remark: '', pictures: [] as string[] })
  const {
    edit,
    begin,
    isChanged: isNoted,
    saveForm,
  } = useForm(formKind(travel, { pictures: shownAs('图片') }), note, {
    name: 'note',
    awaited: id.value,
    shownOf: ({ remark }: Trip) => ({ remark, pictures: [] }),
  })
  asksWhile(isNoted)
  watch(page.data, (data) => {
    if (!edit.record.value) void (data && begin(data.travel))
    else if (data && !isNoted()) edit.fill(data.travel)
  })
  const withNew = (images = '') => [...new Set([...commaList(images), ...note.pictures])]

  const trip = computed(() => page.data.value!.travel)
  const entries = computed(() => page.data.value!.travelDetails)
  const packing = computed(() => page.data.value?.travelItems ?? [])
  const days = computed(() => daysOf(trip.value, entries.value))

  let last: Promise<unknown> = Promise.resolve()
  /**
   * Writes run one after another, and the trip is loaded again after each. This is also done after an error, because the change
   * may still have been made, or a part of it. Returns whether it has succeeded.
   */
  function write(send: () => Promise<Envelope<unknown> | undefined>, failed: string | ((msg: string) => string), done?: string) {
    const turn = last.then(async () => {
      const reply = await send()
      if (!reply) return false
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
  /** The same for actions that a second tap must not repeat. */
  async function writeOnce(...how: Parameters<typeof write>) {
    if (busy.value) return false
    busy.value = true
    const isWritten = await write(...how)
    busy.value = false
    return isWritten
  }

  /** For a sheet, which closes before the trip is read again. Otherwise what the user types in that time would be lost. */
  const writeAndClose = (close: () => void, ...[send, ...texts]: Parameters<typeof write>) =>
    writeOnce(
      async () => {
        const reply = await send()
        if (reply && isDone(reply)) close()
        return reply
      },
      ...texts,
    )

  /**
   * Saves the names. An empty field gets its old name back, and a name that couldn't be saved stays as typed. Returns whether all
   * names are saved.
   */
  async function saveNames() {
    const saved = Object.entries(names).map(async ([key, name]) => {
      const id = Number(key)
      const isThere = packing.value.some((row) => row.id === id)
      if (isThere && name.trim() && !(await write(() => $api.updateTravelItem({ id, name }), '保存失败，草稿已保留'))) return false
      if (names[id] === name) delete names[id]
      return true
    })
    const isAllSaved = (await Promise.all(saved)).every(Boolean)
    namesDraft.keep()
    return isAllSaved
  }

  return {
    id,
    page,
    view,
    names,
    note,
    saveNote: () => saveForm($api.updateTravel, () => ({ images: withNew((edit.record.value as Trip).images).join() })),
    infoSheet: useSheet<Trip>('info'),
    entrySheet: useSheet<Begun>('entry'),
    trip,
    entries,
    packing,
    days,
    /** The day that the daily plan shows. If the trip has become too short for the chosen day, it is the last one. */
    chosenDay: computed(() => days.value[view.day] ?? days.value.at(-1)!),
    total: computed(() => totalOf(...entries.value)),
    pictures: computed(() => withNew(trip.value.images)),
    busy,
    write,
    writeOnce,
    writeAndClose,
    saveNames,
    /** Resolves once all writes so far have ended. */
    settled: () => last,
  }
}
