import { type RecordOf, flag, longText, moment, recordKind, revision, text } from '../fields'
import { attributeOf, replaceTags } from '../tags'

export const diary = recordKind('diary', {
  revision: revision(),
  /** When it happened. Lists show the entry on this day. */
  time: moment('时间'),
  address: text(200, '位置'),
  /** A text to start with, which everybody can use. */
  isTemplate: flag('模板'),
  /**
   * What lists show and search: the address of the first picture, and the text without pictures and tables. The server writes
   * both.
   */
  picture: longText(),
  body: longText(),
  // This is the last column, so that lists needn't read past it.
  content: longText(),
})
type Entry = RecordOf<typeof diary>

/** An entry as lists return it. If it hasn't changed since the last request, only its id is returned. */
export type DiaryDigest = Pick<Entry, 'id'> & Partial<Pick<Entry, 'time' | 'picture' | 'body' | 'createTime' | 'updateTime' | 'revision'>>

/** The address of the first picture. "" if the entry has none. */
export function firstPicture(html: string): string {
  let address = ''
  replaceTags(html, (name, tag) => {
    if (name === 'img') address ||= attributeOf(tag, 'src')
    return undefined
  })
  return address
}
/** The text that replaces a video or a recording if it can't be played, by its tag. */
export const PLAYER_TEXTS = new Map([
  ['video', '[视频]'],
  ['audio', '[音频]'],
])

const UNSHOWN = /^\/?(img|table|video|audio)$/
/** The formatted text for a card. Pictures and tables are removed, and videos and recordings are replaced with a word. */
export const withoutPictures = (html: string) =>
  replaceTags(html, (name) => {
    const player = PLAYER_TEXTS.get(name)
    if (player) return `<p>${player}</p>`
    return UNSHOWN.test(name) ? '' : undefined
  })

declare module '../kinds' {
  interface Requests {
    /** With `digest`, entries are returned as lists show them, and only those that have changed `since` are complete. */
    listDiary: ListRequest<'diary'> & { queryMonth?: string; digest?: 1; since?: Id; limit?: number }
  }
  interface Answers {
    exportWordDiary: Blob
  }
}
