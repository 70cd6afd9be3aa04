import { computed, reactive } from 'vue'
import { modal } from '@/shell/dialogs'
import { toast } from '@/shell/notice'
import { newRequestId } from '@/utils/requestIds'
import { type Envelope, isDone, isLost, replyWith } from '@/utils/requset'
import { useSave } from './useSave'

interface Options<T, Row> {
  /** All templates that can be imported. If a ticked one is no longer among them, its tick is ignored. */
  templates: () => readonly T[] | undefined
  /** Whether the template passes the search and the filter. "Select all" only affects those, and the ticks of hidden ones are kept. */
  isShown?: (template: T) => boolean
  /** What is sent for a ticked template. */
  rowOf: (template: T) => Row
  /** Gets the rows in the order of the list. */
  send: (rows: Row[]) => Promise<Envelope<unknown> | undefined>
  /** A question to ask first. */
  question?: (count: number) => string
  done?: (count: number) => string
  backAfter?: number
  /** Shown if none of the ticked templates can be imported any more. */
  gone?: string
  /** Runs after success. */
  imported?: () => unknown
}

/**
 * Templates that the user can tick and import as records.
 *
 *   const ticks = useTemplateImport({ templates: () => page.data.value, rowOf: ({ id }) => ({ id }), send: $api.importSportTypeTemplate })
 *
 *   <TickCard v-for="row in ticks.shown" :key="row.id" :title="row.name" :ticked="ticks.has(row)" @tick="ticks.toggle(row)" />
 *   <ImportBar :ticks="ticks" />
 */
export function useTemplateImport<T extends { id: number }, Row extends object>(options: Options<T, Row>) {
  const { templates, isShown = () => true, rowOf, send, question, done, backAfter, gone, imported } = options
  const ids = reactive(new Set<number>())
  const has = ({ id }: T) => ids.has(id)
  const shown = computed(() => templates()?.filter(isShown) ?? [])
  const ticked = computed(() => templates()?.filter(has) ?? [])
  const isAll = computed(() => shown.value.length > 0 && shown.value.every(has))
  const { save, busy } = useSave()

  function toggleAll() {
    const untick = isAll.value
    for (const { id } of shown.value) ids[untick ? 'delete' : 'add'](id)
  }

  /**
   * An import has its own request id, because not every list of templates shows what was already imported. `$api` reads it beside
   * the rows.
   */
  const importOf = (chosen: T[]) => ({ chosen, rows: Object.assign(chosen.map(rowOf), { requestId: newRequestId() }) })
  /** It is sent again first, and as it was, because what was ticked since is another import. */
  let unanswered: ReturnType<typeof importOf> | undefined
  async function sendTicked() {
    const begun = new Set(unanswered?.chosen.map(({ id }) => id))
    for (const part of [unanswered, importOf(ticked.value.filter(({ id }) => !begun.has(id)))]) {
      if (!part?.rows.length) continue
      const reply = await send(part.rows)
      unanswered = reply && isLost(reply) ? part : undefined
      if (!reply || !isDone(reply)) return reply && { ...reply, msg: reply.msg || '导入失败' }
    }
    return replyWith(undefined)
  }
  async function run() {
    if (busy.value) return
    const count = ticked.value.length
    if (!count) return toast((ids.size && gone) || '请先选择要导入的模板')
    if (question && !(await modal({ title: '确认导入', text: question(count) }))) return
    if (!(await save({ send: sendTicked, during: '导入中...', done: done?.(count) ?? '导入成功', backAfter }))) return
    ids.clear()
    await imported?.()
  }

  return reactive({
    shown,
    count: computed(() => ticked.value.length),
    isAll,
    // After success the screen may just be waiting to close.
    busy: computed(() => busy.value && ids.size > 0),
    has,
    toggle: ({ id }: T) => void (ids.delete(id) || ids.add(id)),
    toggleAll,
    run,
  })
}

export type Ticks = Pick<ReturnType<typeof useTemplateImport>, 'count' | 'isAll' | 'busy' | 'toggleAll' | 'run'>
