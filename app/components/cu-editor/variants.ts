import type { Editor, Extensions } from '@tiptap/core'
import type { GlyphName } from '../glyphs'
import type { Format, FormatName, LineStyle } from './formats'

/** What can be inserted into a text, by the name of its action. */
export const insertions = {
  album: { text: '相册', glyph: 'image' },
  camera: { text: '拍照', glyph: 'camera' },
  divider: { text: '分割线', glyph: 'minus' },
  date: { text: '日期', glyph: 'calendar-blank' },
  paste: { text: '粘贴文本', glyph: 'clipboard-text' },
  copy: { text: '复制全文', glyph: 'copy' },
} as const satisfies Record<string, { text: string; glyph: GlyphName }>
export type Insertion = keyof typeof insertions

export interface QuickStyle {
  title: string
  formats: [FormatName, Format][]
  /** The style in which the button shows its title. */
  look: string
}

/** A tool that only one variant has. It comes after the insertions. */
export interface OwnTool {
  text: string
  glyph: GlyphName
  /** `choosePictures` lets the user choose this many, then uploads and inserts them. */
  run(editor: Editor, choosePictures: (count: number) => unknown): unknown
  /** Whether the tool is active at the selection. */
  isOn?(editor: Editor): boolean
  /** The tool is only shown where it is active. */
  onlyWhenOn?: boolean
}

/** The differences between the uses of the editor. */
export interface EditorVariant {
  placeholder: string
  /** The styles of the lines in a new document. Undefined if the page's own are right. */
  start?: LineStyle
  insertions: readonly Insertion[]
  tools?: readonly OwnTool[]
  /** What its documents can also contain: `blocks` or `players`. */
  more?: Extensions
  stylesTitle: string
  quickTitle: string
  quickStyles: readonly QuickStyle[]
  /** A quick style first removes all other formats. */
  quickClears?: boolean
  sizes: readonly number[]
  colours: readonly string[]
  lineHeights: readonly number[]
  /** The page for paragraphs shows the names of its buttons, and also offers check lists. */
  spelledOut?: boolean
  /** Adds a button that lists the text's pictures, so that they can be saved or deleted. This text is shown if there are none. */
  pictureList?: string
  /** The screen is blocked while pictures are uploaded. Otherwise the user can go on writing. */
  uploadBlocks?: boolean
  /** Reports each picture that fails, instead of only their number. */
  tellsEachFailure?: boolean
  /** The alternative text of each picture. The user is also told when a picture was uploaded. */
  pictureAlt?: string
  /** The quality, from 0 to 1, with which a picture of this size is encoded again. Undefined leaves the picture as it is. */
  quality(longSide: number): number | undefined
}
