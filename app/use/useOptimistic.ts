import { onScopeDispose, shallowReactive } from 'vue'
import { events } from '@/shell/events'
import { toast } from '@/shell/notice'
import { writesSoFar } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'
import { useScreen } from './useScreen'
import { doubleTaps } from './useTurns'

/**
 * For ticks and switches, which change on the screen at once. What the user chose last is written as soon as the previous write
 * has its reply, so that a mistaken tick can be undone immediately. `written` reloads the records, and resolves with whether that
 * has succeeded. If it hasn't, the choice is shown until a later load has.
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
  written: () => Promise<boolean | void> | void = () => {},
  keyOf: (row: Row) => unknown = (row) => row,
) {
  const chosen = shallowReactive(new Map<unknown, Value>())
  const rows = new Map<unknown, Row>()
  /** Values that the server has accepted, but that haven't been reloaded yet, and how many writes there had been by then. */
  const kept = new Map<unknown, { value: Value; writes: number }>()
  const writing = new Set<unknown>()
  const isDoubleTap = doubleTaps<unknown>()

  function drop(key: unknown) {
    if (writing.has(key)) return
    chosen.delete(key)
    kept.delete(key)
  }
  const { visit } = useScreen()
  onScopeDispose(
    events.on('upToDate', (shown) => {
      if (shown.visit !== visit) return
      for (const [key, { writes }] of kept) if (writes <= shown.writes) drop(key)
    }),
  )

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
      if (reply && isDone(reply)) kept.set(key, { value: sent, writes: writesSoFar() })
      // This is also done after a lost reply, because the server may have written something that the user has undone since.
    } while (chosen.get(key) !== sent)
    if (reply && !isDone(reply)) toast(reply.msg || '操作失败')
    writing.delete(key)
    if (kept.has(key)) {
      chosen.set(key, kept.get(key)!.value)
      if ((await written()) === false) return
    } else events.emit('outOfDate')
    drop(key)
  }
  return {
    /** What the user has chosen, until the reloaded records show it. Undefined otherwise. */
    of: (row: Row) => chosen.get(keyOf(row)),
    set,
  }
}
