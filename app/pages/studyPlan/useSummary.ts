import type { PlanDayReply } from '@model/books/studyPlan'
import { computed, ref, watch } from 'vue'
import { toast, toastDone } from '@/shell/notice'
import { useScreen } from '@/use/useScreen'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

interface Typed {
  body: { planId: number; time: string; achieve?: string; reflect?: string }
  isSaved?: boolean
}

/**
 * The two texts of a day's summary, to be written in. What is typed stays with the day that it was typed for, and no
 * load replaces it. It is saved at the latest when the screen is left.
 */
export function useSummary(shown: () => { time: string; day?: PlanDayReply | null }) {
  const { note, onShow, onLeave } = useScreen()
  const kept = note<Typed[]>('summary')
  const typed = ref(kept.read() ?? [])
  const unsaved = () => typed.value.filter(({ isSaved }) => !isSaved)
  watch(typed, () => kept.write(unsaved()), { deep: true })

  const key = () => ({ planId: shown().day?.plan.id ?? 0, time: shown().time })
  const own = () => typed.value.find(({ body }) => body.planId === key().planId && body.time === key().time)
  const box = (name: 'achieve' | 'reflect') =>
    computed({
      get: () => own()?.body[name] ?? shown().day?.planLog[name] ?? '',
      set(text) {
        const before = own()
        typed.value = [...typed.value.filter((other) => other !== before), { body: { ...key(), ...before?.body, [name]: text } }]
      },
    })

  async function send(entry: Typed = own() ?? { body: key() }) {
    const reply = await $api.updatePlanLog(entry.body)
    entry.isSaved ||= isDone(reply)
    // The screen may be gone by now, and its watcher with it.
    kept.write(unsaved())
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
  onShow(() => (settled = typed.value.filter(({ isSaved }) => isSaved)))
  watch(
    () => shown().day,
    () => (typed.value = typed.value.filter((entry) => !settled.includes(entry))),
  )

  return { achieve: box('achieve'), reflect: box('reflect'), send, flush }
}
