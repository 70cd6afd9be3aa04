import type { Asset, MoneyAccount } from '@model/books/asset/asset'
import { actionSheet } from '@/shell/dialogs'
import { router } from '@/shell/router'
import { removeFlow } from '@/use/removeFlow'
import { $api } from '@/utils/api'

/** Offers to edit or delete goods (type 0) or a money account (1). Answers whether the record is gone. */
export async function assetActions(row: Asset | MoneyAccount, type: 0 | 1): Promise<boolean> {
  const action = await actionSheet(
    [
      { key: 'edit', text: '编辑资产', glyph: 'pencil-simple' },
      { key: 'delete', text: '删除资产', glyph: 'trash', danger: true },
    ],
    { title: row.name },
  )
  if (action === 'edit') await router.open('/pages/asset/addAsset', { ...row, type })
  return action === 'delete' && removeFlow(() => (type ? $api.deleteBankAssets({ id: row.id }) : $api.deleteAssets({}, row.id)))
}
