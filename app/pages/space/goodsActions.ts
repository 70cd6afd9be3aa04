import { ARCHIVED, type Goods } from '@model/books/space'
import { computed, ref } from 'vue'
import { ask, modal } from '@/shell/dialogs'
import { toast, toastDone } from '@/shell/notice'
import { previewImages } from '@/shell/pictures'
import { router } from '@/shell/router'
import { useTurns } from '@/use/useTurns'
import { $api } from '@/utils/api'
import { pictureUrl } from '@/utils/pictureUrl'
import { isDone } from '@/utils/requset'
import StockSheet from './StockSheet.vue'

export const edit = (item: Goods) => router.open('/pages/space/addSpaceGoods', { item })
export const openLog = ({ id }: Goods) => router.open('/pages/space/goodsLog', { goodsId: id })
export const preview = (path: string) => previewImages([pictureUrl(path)])

/** Returns whether it was archived. */
export async function archive({ id }: Goods) {
  if (!(await modal({ title: '归档物品', text: '归档后将不再显示在物品列表中，可在物品归档中恢复。' }))) return false
  const reply = await $api.appChangeStatusGoods({ id, status: ARCHIVED })
  if (isDone(reply)) toastDone('已归档')
  else toast(reply.msg || '归档失败')
  return isDone(reply)
}

/**
 * Changes of stock, for each kind of goods one after another. `moved` gets each one that the server has saved. Only the server
 * knows the current stock, because another phone may have changed it, too. So the goods are loaded again after an error.
 */
export function useStock(moved: (goods: Goods, change: number) => unknown, reload: () => unknown) {
  const { inLine } = useTurns<number>()
  const underWay = ref(0)

  async function write(goods: Goods, change: number, requestId?: string) {
    const reply = await $api.updateGoodsLog({ goodsId: goods.id, num: change, requestId })
    if (isDone(reply)) {
      toastDone(change > 0 ? '入库成功' : '出库成功')
      moved(goods, change)
    } else toast(reply.msg || '保存失败')
    return reply
  }
  async function move(goods: Goods, change: number, requestId?: string) {
    if (!change) return void toast('请输入有效数量')
    underWay.value++
    const reply = await inLine(goods.id, () => write(goods, change, requestId))
    underWay.value--
    if (!isDone(reply)) await reload()
    return reply
  }

  /** Asks how many to add (1) or remove (-1). */
  const askAmount = (goods: Goods, sign: 1 | -1) =>
    ask(StockSheet, {
      goods,
      word: sign > 0 ? '入库' : '出库',
      move: (amount: number, requestId?: string) => move(goods, sign * amount, requestId),
    })

  return { move, askAmount, busy: computed(() => underWay.value > 0) }
}
