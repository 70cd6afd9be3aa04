import { DAY_MINUTES } from './day'
import type { Kinds } from './kinds'

/** How many days before a memorial day or a period the user is reminded. The reminder's `isWarn` is an index into this list. */
const LEAD_DAYS = [0, 1, 2, 3, 5, 7, 9, 15, 30]
export const LEAD_NAMES = LEAD_DAYS.map((days) => (days ? `提前${days}天` : '当天提醒'))

export interface Lead {
  /** "09:00" or "9:00". */
  time: string
  place: number
}

/** When such a reminder rings. The default is nine o'clock on the day itself. */
export function leadOf(warn?: Pick<Kinds['warn'], 'remark' | 'isWarn'>): Lead {
  const { remark = '', isWarn } = warn ?? {}
  const isTime = /^([01]?\d|2[0-3]):[0-5]\d$/.test(remark)
  return { time: isTime ? remark : '09:00', place: isWarn && isWarn in LEAD_DAYS ? isWarn : 0 }
}

export const leadMinutes = ({ place }: Lead) => LEAD_DAYS[place]! * DAY_MINUTES
