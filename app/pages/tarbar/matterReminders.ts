import { type Matter, repeatDetail, repeatOf } from '@model/books/tarbar/matter'
import { rrules } from '@model/repeat'
import type { ReminderKind, Reminded } from '@/utils/reminders'

const reminders: ReminderKind = {
  prefix: 'matter:',
  title: 'Tessaly-事项提醒',
  text: (title) => `宝子，${title}到了`,
  strict: ['ios'],
}

/** A matter as its reminders see it: it rings at its reminder time, when it has one, until it is completed. */
export function remindedOf(
  matter: Pick<Matter, 'title' | 'startTime' | 'warnTime' | 'endTime' | 'matterRepeat'> & {
    userId: number | string
    id?: number
    eventIds?: string
    isComplete?: 0 | 1
  },
): Reminded {
  const { userId, id, title, eventIds, startTime, warnTime, endTime, matterRepeat } = matter
  const day = startTime.slice(0, 10)
  const code = matterRepeat?.type ?? 0
  return {
    kind: reminders,
    userId,
    id,
    name: title,
    eventIds,
    series:
      warnTime && !matter.isComplete
        ? [
            {
              day,
              times: [warnTime],
              rules: rrules(repeatOf(matterRepeat)),
              // The phone's plug-in counts years as 5.
              repeatType: code === 4 ? 5 : code,
              repeatTime: repeatDetail(matterRepeat) || day,
              until: endTime,
            },
          ]
        : [],
  }
}
