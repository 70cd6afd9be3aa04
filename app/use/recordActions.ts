import { type ModalTexts, type SheetHead, type SheetRow, actionSheet, modal } from '@/shell/dialogs'
import { toast, toastDone } from '@/shell/notice'
import { type Envelope, isDone } from '@/utils/requset'
import { mayRemove, removeNow } from './removeFlow'

type Look = Omit<SheetRow, 'key'>
type Reply = Envelope<unknown>
interface Action<R> extends Partial<Look> {
  run: () => R
  /** Whether the record is pinned or archived. The row then offers to undo that. */
  on?: boolean | number | null
  /** A question to ask first. Removing always asks. */
  ask?: ModalTexts
  /** Returns to the sheet if the user cancels. */
  stays?: boolean
  /** Shown once the server has done it. */
  done?: string
}
type Entry<R, Own = unknown> = (Action<R> & Own) | false | undefined
type Known<R = unknown> = (() => R) | Entry<R>
type Actions<K extends string> = {
  [key in K]: key extends 'remove' ? Known<Promise<Reply | undefined>> : key extends keyof typeof looks ? Known : Entry<unknown, Look>
}

const looks = {
  edit: [{ text: '编辑', glyph: 'pencil-simple' }],
  copy: [{ text: '复制', glyph: 'copy' }],
  pin: [
    { text: '置顶', glyph: 'push-pin' },
    { text: '取消置顶', glyph: 'push-pin-slash' },
  ],
  archive: [
    { text: '归档', glyph: 'archive' },
    { text: '取消归档', glyph: 'arrow-u-up-left' },
  ],
  remove: [{ text: '删除', glyph: 'trash', danger: true }],
} satisfies Record<string, Look[]>

const isReply = (result: unknown): result is Reply => !!result && typeof result === 'object' && 'code' in result

/** Returns undefined if the user cancels. */
async function perform(key: string, { run, ask, done }: Action<unknown>) {
  if (key === 'remove') return (await mayRemove(ask ?? {})) ? removeNow(run as () => Promise<Reply>, { done }) : undefined
  if (ask && !(await modal(ask))) return undefined
  const reply = await run()
  if (!isReply(reply)) return false
  if (!isDone(reply)) toast(reply.msg || '操作失败')
  else if (done) toastDone(done)
  return isDone(reply)
}

/**
 * Offers what can be done with a record, in the order given, and runs what the user chooses.
 *
 *   recordActions({
 *     edit: () => edit(dish),
 *     pin: { on: dish.isTop, run: () => $api.updateRecipe({ id, isTop: dish.isTop ? 0 : 1 }) },
 *     count: hasLogs && { text: '统计', glyph: 'chart-bar', run: () => openCount(dish) },
 *     remove: () => $api.deleteRecipe({ id }),
 *   }, { title: dish.name, changed: page.reload })
 *
 * `edit`, `copy`, `pin`, `archive` and `remove` bring their text and glyph. If a row returns the server's reply, an error is
 * shown, and success calls `changed`. Returns whether the record was changed.
 */
export async function recordActions<K extends string>(
  actions: Actions<K>,
  { changed, ...head }: SheetHead & { changed?: () => unknown } = {},
): Promise<boolean> {
  const rows = Object.entries(actions as Record<string, Known>).flatMap(([key, entry]) => {
    if (!entry) return []
    const action: Action<unknown> = typeof entry === 'function' ? { run: entry } : entry
    const look = (looks as Record<string, Look[]>)[key]?.at(action.on ? -1 : 0)
    return [{ key, text: '', ...look, ...action }]
  })
  for (;;) {
    const key = await actionSheet(rows, head)
    const row = rows.find((row) => row.key === key)
    if (!row) return false
    const isDone = await perform(row.key, row)
    if (isDone === undefined && row.stays) continue
    if (isDone) await changed?.()
    return !!isDone
  }
}
