import { wishSub } from '../../../model/books/wish'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(wishSub, { order: sql`"id"` })
