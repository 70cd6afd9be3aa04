import type { Matter } from '@model/books/tarbar/matter'
import { clock } from '@/shell/clock'
import { widgetFeed } from '@/utils/widgetFeed'

/** The open matters of the four quadrants. */
export const quadrantSnapshot = (matters: Partial<Matter>[], date = clock.today()) => ({
  date,
  items: matters
    .filter(({ isComplete }) => Number(isComplete) !== 1)
    .map(({ id, title, typeId, startTime, warnTime }) => ({
      id,
      title: title || '',
      typeId: Number(typeId),
      date: startTime?.slice(0, 10) ?? '',
      time: warnTime?.slice(0, 5) ?? '',
    })),
})

export const fourQuadrantWidget = widgetFeed('FourQuadrantWidget', 'syncQuadrantData', quadrantSnapshot)
