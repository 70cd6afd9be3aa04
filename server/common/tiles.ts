import { tiles, viewParts } from '../../model/tiles'
import type { Book } from '../book'
import * as recordBooks from '../books'

/** The backgrounds of the tiles. Each group has a colour. */
const gradients = {
  green: '#7DB88A, #4C8E60',
  purple: '#A48FD6, #7A63B5',
  gold: '#E3AE4C, #B97F1E',
  teal: '#5DB5B4, #2F8689',
  orange: '#EC9473, #C9633F',
  pink: '#E58AA3, #C25B79',
  indigo: '#7F9BE3, #5470C6',
  blue: '#6FAFD9, #3F82B3',
} as const

type Screen = (typeof tiles)[number][4]
type BookName = Screen extends `${infer Book}/${string}` ? Book : never
const bookOf = (screen: Screen) => screen.split('/')[0] as BookName

type Untiled = Exclude<keyof typeof recordBooks, BookName>

/** Each tile has a book with a page in the manual. Books without a tile have no page. */
const books: Record<BookName, Book & { manual: string }> & Record<Untiled, Book & { manual?: undefined }> = recordBooks

/** The names of the tiles, by their books. */
export const tileNames = new Map<string, string>(tiles.map(([, name, , , screen]) => [bookOf(screen), name]))

export const featureRows = () =>
  [...tiles, ...viewParts].map(([id, name, icon, colour, screen], i) => {
    const manual = screen && books[bookOf(screen)].manual
    return {
      id,
      name,
      icon,
      image: `linear-gradient(145deg, ${gradients[colour]})`,
      androidShow: manual ? 1 : 0,
      appleShow: manual ? 1 : 0,
      place: i + 1,
      status: manual ? 0 : 1,
      content: manual ?? '',
    }
  })
