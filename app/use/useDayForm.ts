import { watch } from 'vue'
import { toast, toastDone } from '@/shell/notice'
import { type Envelope, isDone, replyWith } from '@/utils/requset'
import type { Known } from './edit/edit'
import type { SelfSaving } from './selfSaving'
import { useForm } from './useForm'
import { useScreen } from './useScreen'

const NOTHING = replyWith(0)

/**
 * The form of a day that has one record. It belongs in its own component, with the day as the key. It saves itself: call `save`
 * when the user leaves a field, or before another day is loaded. Leaving the screen saves it, too. If another device has changed
 * the same field, the user is asked: at once, or when the day is opened again.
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
  /** Saves run one after another. */
  const send = () => (sending = sending.then(() => (isChanged() ? saveForm(selfSaving.send as never) : NOTHING)))
  async function save(done = '') {
    if (!isChanged()) return
    const reply = await send()
    if (reply && !isDone(reply)) toast(reply.msg || '保存失败')
    else if (reply && done) toastDone(done)
  }

  void begin(record()).then((isFound) => void (isFound && save()))
  onHide(() => void save())
  // When the record is loaded again, the form shows what another device has changed, unless something was typed here.
  watch(record, (read) => read.revision !== edit.record.value?.revision && !isChanged() && edit.fill(read))
  return { edit, send, save }
}
