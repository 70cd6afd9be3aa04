/** What can be said of a piece of text. */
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
  /** The variant's own tools that hold here, by their texts. */
  tools?: string[]
  canUndo?: boolean
  canRedo?: boolean
}
export type Format = string | number | boolean
export type FormatName = Exclude<keyof Formats, 'tools' | 'canUndo' | 'canRedo'> | 'indent'

/** The measures of a paragraph's plain text. */
export interface LineStyle {
  /** "14px" */
  size?: string
  lineHeight?: string
}

export interface Picture {
  /** Its place in the document. */
  at: number
  src: string
}
