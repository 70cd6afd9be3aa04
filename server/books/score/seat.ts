import { pointsSeat } from '../../../model/books/score'
import type { Reading } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export const seats = ownedKind(pointsSeat, { unique: ['eventsId'], lookups: ['eventsId'] })

export const seatAt = (call: Reading, eventsId: number) => seats.find(call, sql`"eventsId" = ${eventsId}`)
