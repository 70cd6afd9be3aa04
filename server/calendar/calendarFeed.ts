import { type CalendarFeed, calendarFeed } from '../../model/calendarEvent'
import type { Call } from '../call'
import { newSecret } from './feed'
import { type Kind, ownedKind } from '../ownedKind'

/** The part after the server's base address. */
const addressOf = (call: Call, kind: Kind<CalendarFeed>, id: number) => `calendar/${id}-${kind.own(call, id).secret}.ics`
const draw = (call: Call, kind: Kind<CalendarFeed>) => addressOf(call, kind, kind.save(call, { secret: newSecret() }))

export default ownedKind(calendarFeed, {
  unique: [],
  handlers: {
    /** The address is created when it is first needed. */
    appAddress(call, kind) {
      const feed = kind.find(call)
      return feed?.secret ? addressOf(call, kind, feed.id) : draw(call, kind)
    },
    appRenew: draw,
  },
})
