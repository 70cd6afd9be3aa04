import type { SleepDay } from '@model/books/sleep/statistics'
import type { Colour } from '@/components/accent'
import { drawingPath } from '@/components/drawings'

export const SLEEP_COLOUR = '#6f75cf'

export const STATUS_COLOURS: Record<SleepDay['status'], Colour> = { good: 'green', normal: 'blue', poor: 'red', none: null }
/** What the colours say. */
export const STATUS_WORDS: Record<SleepDay['status'], string> = { good: '达标', normal: '轻微不足', poor: '明显晚睡或不足', none: '' }

/** The ratings 1 to 5. */
export const RATINGS = [
  { text: '很差', picture: drawingPath('tired-face') },
  { text: '较差', picture: drawingPath('pensive-face') },
  { text: '一般', picture: drawingPath('neutral-face') },
  { text: '良好', picture: drawingPath('smiling-face-with-smiling-eyes') },
  { text: '很棒', picture: drawingPath('sleeping-face') },
]
