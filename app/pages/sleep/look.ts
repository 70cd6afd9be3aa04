import { RATING_NAMES } from '@model/books/sleep/sleep'
import type { SleepDay } from '@model/books/sleep/statistics'
import type { Colour } from '@/components/accent'
import { drawingPath } from '@/components/drawings'

export const SLEEP_COLOUR = '#6f75cf'

export const STATUS_COLOURS: Record<SleepDay['status'], Colour> = { good: 'green', normal: 'blue', poor: 'red', none: null }
/** What the colours mean. */
export const STATUS_WORDS: Record<SleepDay['status'], string> = { good: '达标', normal: '轻微不足', poor: '明显晚睡或不足', none: '' }

const FACES = ['tired-face', 'pensive-face', 'neutral-face', 'smiling-face-with-smiling-eyes', 'sleeping-face'] as const
/** The scores from 1 to 5, as the user chooses them. */
export const RATINGS = FACES.map((face, i) => ({ text: RATING_NAMES[i]!, picture: drawingPath(face) }))
