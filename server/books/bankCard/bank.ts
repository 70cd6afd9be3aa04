import { bank } from '../../../model/books/bankCard'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(bank, { order: sql`"isTop" DESC, "id" DESC` })
