import { bankAssetsDetail, canTransfer } from '../../../model/books/asset/finance'
import { addUp } from '../../../model/money'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(bankAssetsDetail, {
  order: sql`"id"`,
  handlers: {
    /**
     * Adds the money and the income of a finished product to the account's cash. The product is then deleted, so this can't
     * happen twice.
     */
    appTransfer(call, kind) {
      const product = kind.own(call, call.id)
      if (!canTransfer(product, call.today)) throw new Refusal('该理财还不能转入余额')
      const accounts = call.house.kind('bankAssets')
      const { price } = accounts.own(call, product.bankAssetsId) as unknown as { price: number | null }
      accounts.change(call, product.bankAssetsId, { price: addUp([price ?? 0, product.amount ?? 0, product.expectAmount ?? 0]) })
      kind.remove(call, product.id)
    },
  },
})
