import { shallowReactive } from 'vue'
import { toast } from '@/shell/notice'
import { type Envelope, isDone } from '@/utils/requset'
import { doubleTaps } from './useTurns'

/**
 * For ticks and switches, which change on the screen at once. What the user chose last is written as soon as the previous write
 * has its reply, so that a mistaken tick can be undone immediately. `written` reloads the records.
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
  /** Values that the server has accepted, but that haven't been reloaded yet. */
  const kept = new Map<Key, Value>()
  const writing = new Set<Key>()
  const isDoubleTap = doubleTaps<Key>()

  async function wish(key: Key, wanted: Value) {
    // The second half of a double tap would undo the first.
    if (isDoubleTap(key)) return
    wishes.set(key, wanted)
    if (writing.has(key)) return
    writing.add(key)
    let sent: Value
    let isKept: boolean
    do {
      sent = wishes.get(key)!
      const reply = await write(key, sent)
      isKept = !!reply && isDone(reply)
      if (isKept) kept.set(key, sent)
      if (reply && !isKept) toast(reply.msg || '操作失败')
    } while (isKept && wishes.get(key) !== sent)
    writing.delete(key)
    if (!isKept && kept.has(key)) wishes.set(key, kept.get(key)!)
    else if (!isKept) wishes.delete(key)
    await written()
    if (writing.has(key)) return
    wishes.delete(key)
    kept.delete(key)
  }
  return {
    /** What the user has chosen, until the records are reloaded. Undefined otherwise. */
    of: (key: Key) => wishes.get(key),
    wish,
  }
}
