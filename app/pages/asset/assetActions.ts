import { type Asset, type MoneyAccount, financeAmount } from '@model/books/asset/asset'
import { yuan } from '@model/money'
import { router } from '@/shell/router'
import { recordActions } from '@/use/recordActions'
import { $api } from '@/utils/api'

/** Offers to edit or delete goods (type 0) or a money account (type 1). Returns whether the record was deleted. */
export function assetActions(row: Asset | MoneyAccount, type: 0 | 1) {
  const inProducts = type ? financeAmount(row) : 0
  const ask = inProducts ? { title: '确认删除', text: `账户里 ${yuan(inProducts)} 的理财产品会一起删除，已记的账单不变。` } : undefined
  return recordActions(
    {
      edit: { text: '编辑资产', run: () => router.open('/pages/asset/addAsset', { ...row, type }) },
      remove: { text: '删除资产', ask, run: () => (type ? $api.deleteBankAssets({ id: row.id }) : $api.deleteAssets({}, row.id)) },
    },
    { title: '选择操作', text: row.name },
  )
}
