/* Games are stored on the phone. The records below give each kind of game its fields and their defaults. */

import { inPlaceOf } from '../../newId'

export type GameKind = 'otome' | 'mobile'
const words = (): string[] => []

const game = {
  id: '',
  name: '',
  coverUrl: '',
  status: '未开始',
  startDate: '',
  playDuration: 0,
  rating: 0,
  recommend: '',
  review: '',
  createTime: 0,
}
const otomeGame = {
  ...game,
  price: 0,
  version: '日版',
  platforms: words(),
  purchaseDate: '',
  clearDate: '',
  commonRouteDuration: 0,
  completion: 0,
  screenwriter: '',
  artist: '',
  publisher: '',
  cvCast: '',
  genreTags: words(),
  storyRating: 0,
  artRating: 0,
  musicRating: 0,
  systemRating: 0,
  routeOrder: '',
  oneLiner: '',
}
const mobileGame = {
  ...game,
  server: '国服',
  uid: '',
  mainProgress: '',
  mainCompletion: 0,
  eventProgress: '',
  dailyHabit: '',
  totalSpent: 0,
  spendLevel: '',
}
const character = {
  id: '',
  gameId: '',
  name: '',
  cv: '',
  attributes: words(),
  loveLevel: '',
  bestScene: '',
  review: '',
  createTime: 0,
}
const otomeCharacter = {
  ...character,
  identity: '',
  progress: '未攻略',
  routeCompletion: 0,
  playDuration: 0,
  startDate: '',
  clearDate: '',
  endings: words(),
  cgCurrent: 0,
  cgTotal: 0,
  routeOrder: 0,
}
const mobileCharacter = { ...character, favorProgress: '', pool: '', ownedCards: '' }
const playNode = {
  id: '',
  type: 'moment',
  charId: '',
  charName: '',
  date: '',
  mood: '',
  content: '',
  imageUrl: '',
  gameId: '',
  createTime: 0,
}

/**
 * A record is read with the fields of both kinds of game, so that the same components can show it. It is only stored with the
 * fields of its own kind.
 */
export const BLANK = { games: { ...otomeGame, ...mobileGame }, characters: { ...otomeCharacter, ...mobileCharacter }, play_nodes: playNode }
export type Records = typeof BLANK
export type ListName = keyof Records
export type Game = Records['games']
export type Character = Records['characters']
export type PlayNode = Records['play_nodes']

export type Row = { id: string } & Record<string, unknown>
/** What is stored for one kind of game. The key of each list is the name of the kind, "_" and the name of the list. */
export type Shelf = Partial<Record<ListName, Row[]>>

const STORED: Record<GameKind, Partial<Record<ListName, [prefix: string, fields: object]>>> = {
  otome: { games: ['otome_', otomeGame], characters: ['ochar_', otomeCharacter], play_nodes: ['node_', playNode] },
  mobile: { games: ['mobile_', mobileGame], characters: ['mchar_', mobileCharacter] },
}

/** Gives the value the type of the default. For a typed amount, this is the number at its start. */
function fit(usual: unknown, value: unknown) {
  if (typeof usual === 'string') return typeof value === 'string' ? value : usual
  if (Array.isArray(usual)) return Array.isArray(value) ? value.map(String) : []
  const number = typeof value === 'number' ? value : parseFloat(String(value))
  return Math.abs(number) < Number.MAX_SAFE_INTEGER ? number : 0
}
function fitted<R extends object>(fields: R, row: Record<string, unknown>): R {
  const record = { ...fields } as Record<string, unknown>
  for (const name in record) record[name] = fit(record[name], row[name])
  return record as R
}

export const readList = <L extends ListName>(shelf: Shelf, list: L) =>
  (shelf[list] ?? []).map((row) => fitted<Records[L]>(BLANK[list], row))

export const readRecord = <L extends ListName>(shelf: Shelf, list: L, id?: string): Records[L] | undefined =>
  readList({ [list]: shelf[list]?.filter((row) => row.id === id) }, list)[0]

/** Keeps only the fields of its own kind of game. */
export const storedRow = (kind: GameKind, list: ListName, form: Row) => fitted(STORED[kind][list]![1], form) as Row

/**
 * An edited record keeps its place and its other fields. A new one, or one that has been deleted in the meantime, is added at the
 * end.
 */
export function withRecord(shelf: Shelf, kind: GameKind, list: ListName, form: Row, now: Date, random: number): Shelf {
  const [prefix, fields] = STORED[kind][list]!
  const rows = shelf[list] ?? []
  const old = rows.find(({ id }) => id === form.id)
  const made = old ? {} : { id: `${prefix}${+now}_${random.toString(36).slice(2, 8)}`, createTime: +now }
  const own = storedRow(kind, list, { ...form, ...made })
  const row = { ...own, ...old, ...own }
  if ('mainProgress' in fields) row.mainProgress = progressText(...readProgress(String(row.mainProgress)))
  return { ...shelf, [list]: inPlaceOf(rows, old, row) }
}

/** If a game is deleted, so are its characters and its journal. */
export function withoutRecord(shelf: Shelf, id: string): Shelf {
  const stays = (row: Row) => row.id !== id && row.gameId !== id
  return Object.fromEntries(Object.entries(shelf).map(([list, rows]) => [list, rows?.filter(stays)]))
}

export const picturesOf = (shelf: Shelf) =>
  new Set([...(shelf.games ?? []), ...(shelf.play_nodes ?? [])].map((row) => String(row.coverUrl ?? row.imageUrl)))

export const progressText = (chapter: number, section: number) => `第${chapter}章 第${section}节`
/** If there are several sections, the last one is used. */
export function readProgress(text: string): [chapter: number, section: number] {
  const [, chapter, section] = /第(\d+)章.*第(\d+)节/.exec(text) ?? []
  return [Number(chapter) || 1, Number(section) || 1]
}
