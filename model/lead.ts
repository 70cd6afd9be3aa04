import { DAY_MINUTES } from './day'
import type { Kinds } from './kinds'

/** How many days ahead a memorial day or a period is told. Their reminder keeps a place in this list as its `isWarn`. */
const LEAD_DAYS = [0, 1, 2, 3, 5, 7, 9, 15, 30]
export const LEAD_NAMES = LEAD_DAYS.map((days) => (days ? `提前${days}天` : '当天提醒'))

export interface Lead {
  /** "09:00" or "9:00". */
  time: string
  place: number
}

/** What such a reminder says; without a readable one, nine o'clock on the day. */
export function leadOf(warn?: Pick<Kinds['warn'], 'remark' | 'isWarn'>): Lead {
  const { remark = '', isWarn } = warn ?? {}
  const isTime = /^([01]?\d|2[0-3]):[0-5]\d$/.test(remark)
  return { time: isTime ? remark : '09:00', place: isWarn && isWarn in LEAD_DAYS ? isWarn : 0 }
}

export const leadMinutes = ({ place }: Lead) => LEAD_DAYS[place]! * DAY_MINUTES
