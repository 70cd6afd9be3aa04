import { pointsSeat } from '../../../model/books/score'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export const seats = ownedKind(pointsSeat, { unique: ['eventsId'], lookups: ['eventsId'] })

export const seatAt = (call: Call, eventsId: number) => seats.rows(call, sql`"eventsId" = ${eventsId}`).at(0)
