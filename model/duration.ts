import { twoDigits } from './decimal'

/** 0 is left out. */
const some = (n: number, unit: string) => (n ? `${n}${unit}` : '')

/** Writes hours and minutes in the given units: 7小时5分钟, 7小时, 0分钟. */
const inUnits = (hour: string, minute: string) => (h: number, m: number) => some(h, hour) + some(m, minute) || `0${minute}`

/** The books write lengths of time differently on purpose. */
const FORMS = {
  /** 01:02:05 */
  clock: (h, m, s) => `${twoDigits(h)}:${twoDigits(m)}:${twoDigits(s)}`,
  minutes: inUnits('小时', '分钟'),
  shortMinutes: inUnits('小时', '分'),
  briefMinutes: inUnits('时', '分'),
  /** 45分钟, 1时30分, 2小时 */
  compactMinutes: (h, m) => (h && m ? `${h}时${m}分` : some(h, '小时') || `${m}分钟`),
  letters: inUnits('h', 'm'),
  primes: inUnits('h', "'"),
  /** 7小时50分钟, 5分钟0秒, 7秒, 0小时0分钟 */
  twoUnits: (h, m, s) => (h || !(m + s) ? `${h}小时${m}分钟` : `${some(m, '分钟')}${s}秒`),
  /** 1小时0分5秒, 1分0秒, 0秒 */
  seconds: (h, m, s) => `${some(h, '小时')}${h || m ? `${m}分` : ''}${s}秒`,
  /** 1时02分05秒, 1分05秒, 7秒 */
  paddedSeconds(h, m, s) {
    if (h) return `${h}时${twoDigits(m)}分${twoDigits(s)}秒`
    return m ? `${m}分${twoDigits(s)}秒` : `${s}秒`
  },
  /** 1小时5秒, 2分0秒, 0秒 */
  spareSeconds: (h, m, s) => `${some(h, '小时')}${some(m, '分')}${s}秒`,
  /** 66分40秒, 5分0秒, 7秒, 0分 */
  withoutHours: (h, m, s) => (h + m + s ? `${some(h * 60 + m, '分')}${s}秒` : '0分'),
} satisfies Record<string, (hours: number, minutes: number, seconds: number) => string>

export type DurationForm = keyof typeof FORMS

/** Writes a length of time in **seconds** in one of the forms above. What the form doesn't show is cut off, not rounded. */
export function durationText(seconds: number | null | undefined, form: DurationForm): string {
  const whole = Math.max(0, Math.floor(seconds || 0))
  return FORMS[form](Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60)
}
