import { dayOf, readMoment } from '@model/day'

/** How long ago something was written: "09:30", "昨天", "3天前", "2周前", and after that the date. */
export function reportTime(text: string | null | undefined, now: Date): string {
  const at = readMoment(text ?? '')
  if (Number.isNaN(at.getTime())) return ''
  const clockChange = (now.getTimezoneOffset() - at.getTimezoneOffset()) * 60_000
  const days = Math.trunc((now.getTime() - at.getTime() - clockChange) / 86_400_000)
  if (days < 1) return text!.slice(11, 16)
  if (days === 1) return '昨天'
  if (days < 7) return `${days}天前`
  return days < 30 ? `${Math.floor(days / 7)}周前` : dayOf(at)
}
