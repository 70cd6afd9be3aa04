import { addDays, addMonthsToDay } from '@model/day'

/** The filters of the history, besides the search text. */
export interface Filter {
  time: 'all' | 'week' | 'month' | 'year'
  type: 'all' | 'image' | 'text'
}
export const noFilter: Filter = { time: 'all', type: 'all' }

export const timeOptions = [
  { value: 'all', text: '全部' },
  { value: 'week', text: '近一周' },
  { value: 'month', text: '近一月' },
  { value: 'year', text: '近一年' },
] as const
export const typeOptions = [
  { value: 'all', text: '全部' },
  { value: 'image', text: '有图片', glyph: 'image' },
  { value: 'text', text: '纯文字', glyph: 'file-text' },
] as const

/** The first day that the filter includes. Entries for future days are always included. */
export function firstDay(time: Filter['time'], today: string): string {
  if (time === 'all') return ''
  return time === 'week' ? addDays(today, -7) : addMonthsToDay(today, time === 'month' ? -1 : -12)
}
export const passes = ({ time, type }: Filter, diary: { day: string; picture: string }, today: string) =>
  diary.day >= firstDay(time, today) && (type === 'all' || (type === 'image') === !!diary.picture)
