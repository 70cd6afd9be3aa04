import { type Entry, FOOD, HOLDER, LODGING, SIGHT, TRANSPORT } from '@model/books/travel/trip'
import { drawingPath } from '@/components/drawings'

const WAYS = ['high-speed-train', 'airplane', 'bicycle', 'footprints', 'taxi', 'metro', 'bus', 'automobile'] as const
const TYPES = {
  [TRANSPORT]: ['blue', WAYS[0]],
  [SIGHT]: ['green', 'classical-building'],
  [FOOD]: ['orange', 'steaming-bowl'],
  [LODGING]: ['violet', 'hotel'],
  [HOLDER]: ['teal', 'framed-picture'],
} as const

/** The picture and colour for an entry. */
export function lookOf({ type, travelWay = 1 }: Pick<Entry, 'type'> & Partial<Entry>) {
  const [colour, drawing] = TYPES[type]
  return { colour, picture: drawingPath(type === TRANSPORT ? WAYS[travelWay - 1]! : drawing) }
}
