import type { Asset, MoneyAccount } from '@model/books/asset/asset'
import { router } from '@/shell/router'
import { recordActions } from '@/use/recordActions'
import { $api } from '@/utils/api'

/** Offers to edit or delete goods (type 0) or a money account (1). Answers whether the record is gone. */
export const assetActions = (row: Asset | MoneyAccount, type: 0 | 1) =>
  recordActions(
    {
      edit: { text: '编辑资产', run: () => router.open('/pages/asset/addAsset', { ...row, type }) },
      remove: { text: '删除资产', run: () => (type ? $api.deleteBankAssets({ id: row.id }) : $api.deleteAssets({}, row.id)) },
    },
    { title: '选择操作', text: row.name },
  )
