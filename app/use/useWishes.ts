import { shallowReactive } from 'vue'
import { toast } from '@/shell/notice'
import { type Envelope, isDone } from '@/utils/requset'
import { afterDoubleTap } from './useTurns'

/**
 * For ticks and switches, which show at once. What the user wants last is written as soon as the answer to the one before is
 * there, so a mistaken tick can be taken back straight away. `written` reads the records anew.
 *
 *   const ticks = useWishes((id: number, isOn) => $api.updateTask({ id, status: isOn ? 1 : 0 }), page.reload)
 *
 *   <CheckMark :model-value="ticks.of(task.id) ?? !!task.status" @update:model-value="ticks.wish(task.id, $event)" />
 */
export function useWishes<Key, Value = boolean>(
  write: (key: Key, wanted: Value) => Promise<Envelope<unknown> | undefined>,
  written: () => unknown = () => {},
) {
  const wishes = shallowReactive(new Map<Key, Value>())
  const justTapped = new Set<Key>()

  async function wish(key: Key, wanted: Value) {
    // The second half of a double tap would take back the first.
    if (justTapped.has(key)) return
    justTapped.add(key)
    void afterDoubleTap().then(() => justTapped.delete(key))
    const isUnderWay = wishes.has(key)
    wishes.set(key, wanted)
    if (isUnderWay) return
    let sent: Value
    do {
      sent = wishes.get(key)!
      const reply = await write(key, sent)
      if (reply && !isDone(reply)) toast(reply.msg || '操作失败')
      if (!reply || !isDone(reply)) wishes.set(key, sent)
      if (wishes.get(key) === sent) await written()
    } while (wishes.get(key) !== sent)
    wishes.delete(key)
  }
  return {
    /** What is wanted and not read anew yet; undefined otherwise. */
    of: (key: Key) => wishes.get(key),
    wish,
  }
}
