import { eventRecord } from '../../../model/books/countdownDay/event'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(eventRecord, { order: sql`"time" DESC, "id" DESC` })
