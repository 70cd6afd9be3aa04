import { mergeOrder } from '@model/order'
import { computed } from 'vue'
import { toastDone } from '@/shell/notice'
import { type Envelope, isDone } from '@/utils/requset'
import { useOptimistic } from './useOptimistic'

/**
 * Rows that the user can drag into another order, all of them or only some. The new order is shown at once, and stays if the
 * server accepts it. If the user goes on dragging during a save, only the last order is saved after it. `written` reloads the
 * rows.
 *
 *   const order = useOrder(() => page.data.value, $api.sortHabit, page.reload)
 *
 *   <DragList v-slot="{ row }" :list="order.rows" @confirm="order.save">
 */
export function useOrder<T extends { id: number }>(
  rows: () => readonly T[] | undefined,
  sort: (order: { id: number }[]) => Promise<Envelope<unknown>>,
  written: Parameters<typeof useOptimistic>[1],
) {
  const orders = useOptimistic(async (_: 'order', order: readonly { id: number }[]) => {
    const reply = await sort(order.map(({ id }) => ({ id })))
    if (isDone(reply)) toastDone('排序已保存')
    return { ...reply, msg: reply.msg || '排序保存失败' }
  }, written)
  const shown = computed(() => mergeOrder(rows() ?? [], orders.of('order') ?? []))
  return {
    get rows() {
      return shown.value
    },
    save: (moved: readonly { id: number | string }[]) => orders.set('order', mergeOrder(shown.value, moved)),
  }
}
