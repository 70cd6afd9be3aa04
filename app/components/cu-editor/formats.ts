/** The formats of a piece of text. */
export interface Formats {
  bold?: boolean
  italic?: boolean
  underline?: boolean
  strike?: boolean
  /** "16px" */
  fontSize?: string
  /** "#rrggbb" */
  color?: string
  backgroundColor?: string
  align?: 'center' | 'right' | 'justify'
  lineHeight?: string
  list?: 'ordered' | 'bullet' | 'check'
  /** The variant's own tools that are active here, by their texts. */
  tools?: string[]
  canUndo?: boolean
  canRedo?: boolean
}
export type Format = string | number | boolean
export type FormatName = Exclude<keyof Formats, 'tools' | 'canUndo' | 'canRedo'> | 'indent'

/** The size and line height of a paragraph's plain text. */
export interface LineStyle {
  /** "14px" */
  size?: string
  lineHeight?: string
}

export interface Picture {
  /** The position in the document. */
  at: number
  src: string
}
