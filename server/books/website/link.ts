import { link } from '../../../model/books/website'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(link, { order: sql`"isTop" DESC, "id" DESC` })
