import { stool } from '../../../model/books/poop'
import { ownedKind } from '../../ownedKind'
import { inMonth, onDay } from '../../period'
import { sql } from '../../store'

export default ownedKind(stool, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['time']],
  filters: { time: onDay('time'), queryMonth: inMonth('time') },
})
