import { clothes, clothesMatch } from '../../../model/books/wardrobe'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, wordsIn } from '../../store'

/** The rules for pieces and outfits are the same, except for their categories. */
const rulesOf = (category: string) => ({
  filters: {
    name: wordsIn('name'),
    type(id: string, { user }: Reading) {
      if (readId(id)) return sql`"type" = ${readId(id)}`
      // If its category was deleted, it counts as having none. Otherwise no tab would show it.
      return sql`"type" NOT IN (SELECT "id" FROM "type" WHERE "userId" = ${user} AND "category" = ${category} AND "hidden" = 0)`
    },
  },
  check({ name }: { name: string }) {
    if (!name) throw new Refusal('请输入名称')
  },
})

export const pieces = ownedKind(clothes, rulesOf('wardclass'))
export const outfits = ownedKind(clothesMatch, rulesOf('matchclass'))
