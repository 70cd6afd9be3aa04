import { watch } from 'vue'
import { toast, toastDone } from '@/shell/notice'
import { type Envelope, isDone, replyWith } from '@/utils/requset'
import type { Known } from './edit'
import type { SelfSaving } from './outbox'
import { useForm } from './useForm'
import { useScreen } from './useScreen'

const NOTHING = replyWith(0)

/**
 * The form of a day that has one record, in a component of its own with the day as its key. It saves itself: call `save` when a
 * field is left, or before another day is read; leaving the screen does so too. Where another device has changed the same, the
 * user is asked. Who has left by then is asked when he opens the day again.
 */
export function useDayForm<F extends object, R extends Known>(
  selfSaving: SelfSaving<F>,
  form: F,
  { day, record, shownOf }: { day: string; record: () => R; shownOf: (record: R) => Partial<F> },
) {
  const { onHide } = useScreen()
  const { edit, begin, isChanged, saveForm } = useForm<F, R>(selfSaving.kind, form, {
    selfSaving,
    name: day,
    awaited: record().id,
    shownOf,
  })

  let sending: Promise<Envelope<number> | undefined> = Promise.resolve(NOTHING)
  /** One after the other. */
  const send = () => (sending = sending.then(() => (isChanged() ? saveForm(selfSaving.send as never) : NOTHING)))
  async function save(done = '') {
    if (!isChanged()) return
    const reply = await send()
    if (reply && !isDone(reply)) toast(reply.msg || '保存失败')
    else if (reply && done) toastDone(done)
  }

  void begin(record()).then((isFound) => void (isFound && save()))
  onHide(() => void save())
  // Read anew, it shows what another device has written; what is typed here stays.
  watch(record, (read) => read.revision !== edit.record.value?.revision && !isChanged() && edit.fill(read))
  return { edit, send, save }
}
