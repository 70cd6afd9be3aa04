import { type RecordOf, flag, longText, moment, recordKind, revision, text } from '../fields'
import { attributeOf, replaceTags } from '../tags'

export const diary = recordKind('diary', {
  revision: revision(),
  /** The moment that the entry tells of; its day decides where the entry is shown. */
  time: moment('时间'),
  address: text(200, '位置'),
  /** A text to begin with, offered to all. */
  isTemplate: flag('模板'),
  /** What lists show and search: the first picture's address, and the text around pictures and tables. The server makes both. */
  picture: longText(),
  body: longText(),
  // Last, so that lists needn't read past it.
  content: longText(),
})
type Entry = RecordOf<typeof diary>

/** An entry as lists hold it. One that hasn't changed since the list last asked comes as its id alone. */
export type DiaryDigest = Pick<Entry, 'id'> & Partial<Pick<Entry, 'time' | 'picture' | 'body' | 'createTime' | 'updateTime' | 'revision'>>

/** The address in the first picture tag; "" when the entry shows no picture. */
export function firstPicture(html: string): string {
  let address = ''
  replaceTags(html, (name, tag) => {
    if (name === 'img') address ||= attributeOf(tag, 'src')
    return undefined
  })
  return address
}
/** What stands for a player where nothing can be played, by its tag. */
export const PLAYER_TEXTS = new Map([
  ['video', '[视频]'],
  ['audio', '[音频]'],
])

const UNSHOWN = /^\/?(img|table|video|audio)$/
/** The text as a card shows it: rich, but without the tags of pictures and tables, and with a word for each player. */
export const withoutPictures = (html: string) =>
  replaceTags(html, (name) => {
    const player = PLAYER_TEXTS.get(name)
    if (player) return `<p>${player}</p>`
    return UNSHOWN.test(name) ? '' : undefined
  })

declare module '../kinds' {
  interface Requests {
    /** With `digest`, texts come as lists show them, and only those that have changed `since`. */
    listDiary: ListRequest<'diary'> & { queryMonth?: string; digest?: 1; since?: Id; limit?: number }
  }
  interface Answers {
    exportWordDiary: Blob
  }
}
