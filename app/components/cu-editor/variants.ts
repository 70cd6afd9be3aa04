import type { Editor, Extensions } from '@tiptap/core'
import type { GlyphName } from '../glyphs'
import type { Format, FormatName, LineStyle } from './formats'

/** What can be put into a text, by the name of its action. */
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
  /** How the button writes its title. */
  look: string
}

/** A tool that only one variant has; it stands behind the insertions. */
export interface OwnTool {
  text: string
  glyph: GlyphName
  /** `choosePictures` asks for so many, uploads and inserts them. */
  run(editor: Editor, choosePictures: (count: number) => unknown): unknown
  /** Whether it holds at the selection. */
  isOn?(editor: Editor): boolean
  /** It is offered only there. */
  onlyWhenOn?: boolean
}

/** What one use of the editor does differently from another. */
export interface EditorVariant {
  placeholder: string
  /** Styles of a new document's lines; none where the page's own measures serve. */
  start?: LineStyle
  insertions: readonly Insertion[]
  tools?: readonly OwnTool[]
  /** What its documents may hold beyond the usual: `blocks`, `players`. */
  more?: Extensions
  stylesTitle: string
  quickTitle: string
  quickStyles: readonly QuickStyle[]
  /** A quick style takes all other formats away first. */
  quickClears?: boolean
  sizes: readonly number[]
  colours: readonly string[]
  lineHeights: readonly number[]
  /** The paragraph page names its buttons, and offers check lists too. */
  spelledOut?: boolean
  /** A button lists the text's pictures, to save or delete them; this is said when there are none. */
  pictureList?: string
  /** The screen waits while pictures are uploaded; else writing goes on. */
  uploadBlocks?: boolean
  /** Tells of each picture that fails, not of their number. */
  tellsEachFailure?: boolean
  /** Each picture gets this alternative text, and the user hears that it has arrived. */
  pictureAlt?: string
  /** The quality (0 to 1) at which a picture with this longer side is encoded anew; none leaves it as it is. */
  quality(longSide: number): number | undefined
}
