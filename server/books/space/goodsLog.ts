import { type GoodsLog, MOST_STOCK, goodsLog } from '../../../model/books/space'
import { Refusal } from '../../../model/refusal'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, within } from '../../store'

const stockOf = (call: Call, goodsId: number) => call.house.kind('goods').own(call, goodsId).num

function setStock(call: Call, goodsId: number, num: number) {
  if (num < 0) throw new Refusal('出库数量不能超过库存')
  if (num > MOST_STOCK) throw new Refusal(`库存不能超过${MOST_STOCK}`)
  call.house.kind('goods').change(call, goodsId, { num })
}

export default ownedKind(goodsLog, {
  alwaysNew: true,
  async view(rows, call): Promise<GoodsLog[]> {
    const moved = await call.house.kind('goods').rows(call, within(sql`"id"`, [...new Set(rows.map(({ goodsId }) => goodsId))]))
    const byId = new Map(moved.map(({ id, name, images, num }) => [id, { name, images, num }]))
    // The goods may have been deleted since their log was read.
    return rows.flatMap((row) => {
      const goods = byId.get(row.goodsId)
      return goods ? { ...row, goods, goodsName: goods.name } : []
    })
  },
  handlers: {
    /** A change of the stock is saved or deleted, but never edited. */
    appUpdate(call, kind) {
      const { id, goodsId, num } = kind.own(call, kind.insert(call, call.input))
      setStock(call, goodsId, stockOf(call, goodsId) + num)
      return id
    },
    appDelete(call, kind) {
      const { id, goodsId, num } = kind.own(call, call.id)
      const left = stockOf(call, goodsId) - num
      setStock(call, goodsId, Math.max(left, 0))
      // Some of it has been taken out since, so it must have come in. The log keeps that much and still adds up.
      if (left < 0) kind.insert(call, { goodsId, num: -left, remark: '删除入库记录后补齐已出库的数量' })
      return kind.remove(call, id)
    },
  },
})
