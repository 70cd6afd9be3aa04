import type { Stool } from '@model/books/poop'
import { clock } from '@/shell/clock'
import { widgetFeed } from '@/utils/widgetFeed'

const poopSnapshot = (visits: readonly Stool[]) => ({
  date: clock.today(),
  records: visits.map(({ id, time, createTime, duration, shape, color, quantity, sensation }) => ({
    id,
    time: time || createTime,
    duration: duration ?? 0,
    shape,
    color,
    quantity,
    sensation,
  })),
})

export const poopWidget = widgetFeed('PoopWidget', 'syncPoopData', poopSnapshot)
