import { shallowReactive } from 'vue'
import { events } from '@/shell/events'
import { toast } from '@/shell/notice'
import { type Envelope, isDone } from '@/utils/requset'
import { doubleTaps } from './useTurns'

/**
 * For ticks and switches, which change on the screen at once. What the user chose last is written as soon as the previous write
 * has its reply, so that a mistaken tick can be undone immediately. `written` reloads the records.
 *
 *   const ticks = useOptimistic((id: number, isOn) => $api.updateTask({ id, status: isOn ? 1 : 0 }), page.reload)
 *
 *   <CheckMark :model-value="ticks.of(task.id) ?? !!task.status" @update:model-value="ticks.set(task.id, $event)" />
 *
 * If a write needs more than an id, the whole row is ticked, and `keyOf` identifies it. Each write then gets the row as it was at
 * the first tap, because it may have left the list since.
 */
export function useOptimistic<Row, Value = boolean>(
  write: (row: Row, wanted: Value) => Promise<Envelope<unknown> | undefined>,
  written: () => unknown = () => {},
  keyOf: (row: Row) => unknown = (row) => row,
) {
  const chosen = shallowReactive(new Map<unknown, Value>())
  const rows = new Map<unknown, Row>()
  /** Values that the server has accepted, but that haven't been reloaded yet. */
  const kept = new Map<unknown, Value>()
  const writing = new Set<unknown>()
  const isDoubleTap = doubleTaps<unknown>()

  async function set(row: Row, wanted: Value) {
    const key = keyOf(row)
    // The second half of a double tap would undo the first.
    if (isDoubleTap(key)) return
    if (!chosen.has(key)) rows.set(key, row)
    chosen.set(key, wanted)
    if (writing.has(key)) return
    writing.add(key)
    let sent: Value
    let reply: Envelope<unknown> | undefined
    do {
      sent = chosen.get(key)!
      reply = await write(rows.get(key)!, sent)
      if (reply && isDone(reply)) kept.set(key, sent)
      // This is also done after a lost reply, because the server may have written something that the user has undone since.
    } while (chosen.get(key) !== sent)
    if (reply && !isDone(reply)) toast(reply.msg || '操作失败')
    writing.delete(key)
    if (kept.has(key)) {
      chosen.set(key, kept.get(key)!)
      await written()
    } else events.emit('outOfDate')
    if (writing.has(key)) return
    chosen.delete(key)
    kept.delete(key)
  }
  return {
    /** What the user has chosen, until the records are reloaded. Undefined otherwise. */
    of: (row: Row) => chosen.get(keyOf(row)),
    set,
  }
}
