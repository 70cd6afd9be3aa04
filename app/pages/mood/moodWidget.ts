import type { Mood } from '@model/books/mood'
import type { Icon } from '@/utils/iconCatalogue'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

interface MoodMonth {
  year: number
  month: number
  records: readonly Mood[]
  emojis: readonly Icon[]
  user?: WidgetUser
}

const snapshot = ({ year, month, records, emojis }: MoodMonth) => ({
  year,
  month,
  records: records.map(({ id, selectedEmoji, info, remark }) => ({ id, selectedEmoji, info, remark })),
  emojis: emojis.map(({ id, url, name }) => ({ id, url, name })),
})

export const moodWidget = widgetFeed('MoodWidget', 'syncMoodData', snapshot, { userOf: ({ user }) => user })
