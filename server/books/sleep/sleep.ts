import { sleep } from '../../../model/books/sleep/sleep'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(sleep, {
  order: sql`"time" DESC, "startTime" DESC, "id" DESC`,
  indexes: [['time', 'startTime']],
  check({ startTime, endTime }) {
    if (endTime.slice(0, 16) <= startTime.slice(0, 16)) throw new Refusal('醒来时间需晚于入睡时间')
  },
})
