import { type Thing, colourOf } from '@model/books/markTimes/thing'
import { clock } from '@/shell/clock'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

const snapshot = (things: readonly Thing[], _user?: WidgetUser) => ({
  date: clock.today(),
  items: things.map((thing) => ({
    id: thing.id,
    name: thing.name || '事件',
    iconUrl: thing.iconUrl,
    color: colourOf(thing),
    preTime: thing.preTime ?? '',
    type: thing.type,
  })),
})

export const markTimesWidget = widgetFeed('MarkTimesWidget', 'syncMarkTimesData', snapshot, { userOf: (_, user) => user })
