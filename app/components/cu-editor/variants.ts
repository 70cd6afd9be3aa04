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
  /** What its documents may hold beyond the usual: `blocks`. */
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
  /** The quality (0 to 1) at which a picture with this longer side is encoded anew; none leaves it as it is. */
  quality(longSide: number): number | undefined
}

export const memoEditor: EditorVariant = {
  placeholder: '开始记录...',
  insertions: ['album', 'camera', 'divider', 'date', 'paste', 'copy'],
  stylesTitle: '文字样式',
  quickTitle: '快捷样式',
  quickStyles: [
    {
      title: '标题',
      formats: [
        ['fontSize', '22px'],
        ['bold', true],
      ],
      look: 'font-size: 17px; font-weight: 600',
    },
    {
      title: '小标题',
      formats: [
        ['fontSize', '18px'],
        ['bold', true],
      ],
      look: 'font-size: 15px; font-weight: 600',
    },
    {
      title: '正文',
      formats: [
        ['fontSize', '16px'],
        ['bold', false],
      ],
      look: 'font-size: 15px',
    },
    {
      title: '注释',
      formats: [
        ['fontSize', '14px'],
        ['color', '#888888'],
      ],
      look: 'font-size: 13px',
    },
  ],
  sizes: [22, 20, 18, 16, 14],
  colours: ['#000000', '#333333', '#666666', '#888888', '#A8C8B0', '#7BA088', '#f6de41', '#f68c41', '#fd3136', '#5ad8a6', '#5677fc'],
  lineHeights: [1, 1.5, 2, 2.5],
  pictureList: '当前备忘录没有图片',
  uploadBlocks: true,
  quality: (longSide) => (longSide > 3000 ? 0.4 : longSide > 2000 ? 0.6 : longSide > 1200 ? 0.8 : undefined),
}

export const diaryEditor: EditorVariant = {
  placeholder: '开始记录今天的故事...',
  start: { size: '14px', lineHeight: '1.5' },
  insertions: ['album', 'camera', 'divider', 'date'],
  stylesTitle: '文字格式',
  quickTitle: '预设样式',
  quickStyles: [
    {
      title: '大标题',
      formats: [
        ['fontSize', '20px'],
        ['bold', true],
      ],
      look: 'font-size: 20px; font-weight: 600',
    },
    {
      title: '小标题',
      formats: [
        ['fontSize', '17px'],
        ['bold', true],
      ],
      look: 'font-size: 17px; font-weight: 600',
    },
    { title: '正文', formats: [['fontSize', '15px']], look: 'font-size: 15px' },
    {
      title: '注释',
      formats: [
        ['fontSize', '13px'],
        ['color', '#999999'],
      ],
      look: 'font-size: 13px; color: #999999',
    },
  ],
  quickClears: true,
  sizes: [12, 14, 16, 18, 20],
  colours: ['#000000', '#888888', '#C9B99A', '#f6de41', '#f68c41', '#fd3136', '#5ad8a6'],
  lineHeights: [1, 1.5, 2, 2.5, 3],
  spelledOut: true,
  tellsEachFailure: true,
  quality: () => 0.6,
}
