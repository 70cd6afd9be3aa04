import { repeatOf } from '@model/books/habit'
import type { Entry } from '@model/books/view/entry'
import { repeatText } from '@model/repeat'
import type { ColourMap } from '@/pages/tarbar/kindColours'
import { getDayEvent, getDayMatter, getDaySchedule, getDayTarget, getWeekChar } from '@/common/mytime'
import { router } from '@/shell/router'

/** The line below the name of an entry. */
export function describe({ type, item, record }: Entry): string {
  switch (type) {
    case 'habit':
      return `习惯打卡：${record.repeatType ? repeatText(repeatOf(record)) : getWeekChar(item)}`
    case 'target':
      return `目标：${getDayTarget(item)}`
    case 'schedule':
      return `时间：${getDaySchedule(item)}`
    case 'matter':
      return `四象限：${getDayMatter(item)}`
    case 'event':
      return `纪念日：${record.type ? '农历 ' : ''}${getDayEvent(item)}`
  }
}

/** Only the `background` of a habit is a colour. For the other kinds it is a picture. */
export const entryColour = ({ type, record }: Entry, colours: ColourMap) => (type === 'habit' && record.background) || colours[type]

/** Opens the screen of the record in its own book. */
export function openRecord({ type, record, time }: Entry) {
  const { id } = record
  switch (type) {
    case 'habit':
      return router.open('/pages/habit/countDetail', { id })
    case 'target':
      return router.open('/pages/target/targetDetail', { id })
    case 'schedule':
      return router.open('/pages/tarbar/timeLineDetail', { id, time })
    case 'matter':
      return router.open('/pages/tarbar/matterDetail', { item: record })
    case 'event':
      return router.open('/pages/countdownDay/countdownDayDetail', { id })
  }
}
