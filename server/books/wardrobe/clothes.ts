import { clothes, clothesMatch } from '../../../model/books/wardrobe'
import { Refusal } from '../../../model/refusal'
import { type Call, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { contains, sql, within } from '../../store'

/** Pieces and outfits are listed alike, each by its own categories. */
const rulesOf = (category: string) => ({
  filters: {
    name: (text: string) => sql`"name" LIKE ${contains(text)} ESCAPE '\\'`,
    type(id: string, call: Call) {
      if (readId(id)) return sql`"type" = ${readId(id)}`
      // What has lost its category has none, or no tab would show it.
      const standing = call.house.kind('type').rows(call, sql`"category" = ${category}`)
      return sql`NOT (${within(
        sql`"type"`,
        standing.map(({ id }) => id),
      )})`
    },
  },
  check({ name }: { name: string }) {
    if (!name) throw new Refusal('请输入名称')
  },
})

export const pieces = ownedKind(clothes, rulesOf('wardclass'))
export const outfits = ownedKind(clothesMatch, rulesOf('matchclass'))
