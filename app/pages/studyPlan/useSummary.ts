import type { PlanDayReply } from '@model/books/studyPlan'
import { computed, ref, watch } from 'vue'
import type { Keys } from '@/shell/keys'
import { toast, toastDone } from '@/shell/notice'
import { signedInUser, storage } from '@/shell/storage'
import { useScreen } from '@/use/useScreen'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

type Body = Keys['study_unsent_0'][number]
interface Typed {
  body: Body
  /** As it last arrived. */
  saved?: Body
}

const isSameDay = (a: Body, b: Body) => a.planId === b.planId && a.time === b.time
/** Of the two texts those that the server doesn't have yet, and what they were: another device may write, too. */
function unsent({ body: { planId, time, was, ...texts }, saved }: Typed): Body {
  const before = { ...was, ...saved }
  const changed = (['achieve', 'reflect'] as const).filter((name) => name in texts && texts[name] !== saved?.[name])
  const of = (from: Partial<Body>) => Object.fromEntries(changed.filter((name) => name in from).map((name) => [name, from[name]]))
  return { planId, time, ...of(texts), was: of(before) }
}

/**
 * The two texts of a day's summary, to be written in. What is typed stays with the day that it was typed for, and no
 * load replaces it. It is saved at the latest when the screen is left, and stays on the phone until the server has it.
 */
export function useSummary(shown: () => { time: string; day?: PlanDayReply | null }) {
  const { onShow, onLeave } = useScreen()
  const keptKey = `study_unsent_${signedInUser()?.id ?? 0}` as const
  const kept = () => storage.getSync(keptKey) ?? []
  const typed = ref<Typed[]>(kept().map((body) => ({ body })))

  const key = () => ({ planId: shown().day?.plan.id ?? 0, time: shown().time })
  const own = () => typed.value.find(({ body }) => isSameDay(body, key()))
  const unsaved = () => typed.value.filter(({ body, saved }) => body !== saved && body.planId === key().planId)
  const box = (name: 'achieve' | 'reflect') =>
    computed({
      get: () => own()?.body[name] ?? shown().day?.planLog[name] ?? '',
      set(text) {
        const before = own()
        const was = { [name]: shown().day?.planLog[name] ?? '', ...before?.body.was }
        const entry = { ...before, body: { ...key(), ...before?.body, [name]: text, was } }
        typed.value = [...typed.value.filter((other) => other !== before), entry]
        storage.setSync(keptKey, [...kept().filter((other) => !isSameDay(other, entry.body)), unsent(entry)])
      },
    })

  async function send(entry: Typed = own() ?? { body: key() }) {
    const sent = unsent(entry)
    const reply = await $api.updatePlanLog(sent)
    if (!isDone(reply)) return reply
    // More may have been typed since, even on a later visit.
    for (const typedSince of typed.value) if (isSameDay(typedSince.body, sent)) typedSince.saved = entry.body
    storage.setSync(
      keptKey,
      kept().filter((body) => JSON.stringify(body) !== JSON.stringify(sent)),
    )
    return reply
  }
  /** Saves what isn't saved yet, and tells a failure. */
  async function flush(done = '') {
    for (const entry of unsaved()) {
      const reply = await send(entry)
      if (!isDone(reply)) toast(reply.msg || '保存失败')
      else if (done) toastDone(done)
    }
  }
  onLeave(flush)
  // What is saved is read anew, once the load that follows a show has brought it.
  let settled: Typed[] = []
  onShow(() => (settled = typed.value.filter(({ body, saved }) => body === saved)))
  watch(
    () => shown().day,
    () => (typed.value = typed.value.filter((entry) => !settled.includes(entry))),
  )

  return { achieve: box('achieve'), reflect: box('reflect'), send, flush }
}
