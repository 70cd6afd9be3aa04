import { calendarEvent } from '../../model/calendarEvent'
import { Refusal } from '../../model/refusal'
import { ringsOfDay } from './feed'
import { ownedKind } from '../ownedKind'
import { readDay } from '../period'

export default ownedKind(calendarEvent, {
  indexes: [
    ['recordKind', 'recordId'],
    ['rrule', 'startTime'],
  ],
  check({ startTime }) {
    if (!startTime) throw new Refusal('提醒时间无效')
  },
  handlers: {
    appDay: (call) => ringsOfDay(call, readDay(call.input.day)),
    /**
     * Reminders of records that are only stored on the phone are sent on their own. They are saved like those that come with a
     * record.
     */
    appUpdate: () => 0,
  },
})
