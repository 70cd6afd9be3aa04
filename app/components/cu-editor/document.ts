import { clamp } from '@model/decimal'
import { type Editor, Extension, Mark, Node, mergeAttributes } from '@tiptap/core'
import { Bold } from '@tiptap/extension-bold'
import { Document } from '@tiptap/extension-document'
import { HardBreak } from '@tiptap/extension-hard-break'
import { HorizontalRule } from '@tiptap/extension-horizontal-rule'
import { Italic } from '@tiptap/extension-italic'
import { BulletList, ListItem, OrderedList, TaskItem, TaskList } from '@tiptap/extension-list'
import { Paragraph } from '@tiptap/extension-paragraph'
import { Strike } from '@tiptap/extension-strike'
import { Text } from '@tiptap/extension-text'
import { TextStyle } from '@tiptap/extension-text-style'
import { Underline } from '@tiptap/extension-underline'
import { Gapcursor } from '@tiptap/extensions/gap-cursor'
import { UndoRedo } from '@tiptap/extensions/undo-redo'
import { DOMSerializer, type Mark as DocumentMark, type Node as DocumentNode } from '@tiptap/pm/model'
import { Plugin } from '@tiptap/pm/state'
import { hexColour } from '@model/colour'
import { addLightInk, cleanHtml } from '@/common/html'
import { handleHtmlImage } from '@/common/htmlImage'
import type { LineStyle } from './formats'

/*
 * What a rich text can contain, and how it is written as HTML. It only uses plain tags and inline styles, so that it can be
 * shown, exported and searched without the editor.
 */

/** An attribute that is stored as an inline style. */
export const styled = (name: string, property: string, read = (value: string) => value) => ({
  [name]: {
    default: null,
    parseHTML: (element: HTMLElement) => read(element.style.getPropertyValue(property)) || null,
    renderHTML: (attributes: Record<string, unknown>) => (attributes[name] ? { style: `${property}: ${attributes[name]}` } : {}),
  },
})

/** The size, colour and background of letters. */
const LetterStyle = TextStyle.extend({
  addAttributes: () => ({
    ...styled('fontSize', 'font-size'),
    ...styled('color', 'color', hexColour),
    ...styled('backgroundColor', 'background-color', hexColour),
  }),
  addMarkView:
    () =>
    ({ HTMLAttributes }) => {
      const dom = document.createElement('span')
      dom.style.cssText = HTMLAttributes.style ?? ''
      addLightInk(dom)
      return { dom, contentDOM: dom }
    },
})

export const MAX_INDENT = 8
const INDENT_EM = 2

/** Large bold text counts as a heading. */
const isHeading = (marks: readonly DocumentMark[]) =>
  marks.some(({ type }) => type.name === 'bold') && marks.some(({ attrs }) => parseInt(attrs.fontSize) >= 18)

const ParagraphStyle = Extension.create({
  name: 'paragraphStyle',
  addKeyboardShortcuts: () => ({
    // After a heading the next line is plain text. All other formats continue in the next line.
    Enter({ editor }) {
      const { empty, $from } = editor.state.selection
      const isEnd = empty && $from.depth === 1 && $from.parentOffset === $from.parent.content.size
      return isEnd && isHeading($from.marks()) && editor.commands.splitBlock({ keepMarks: false })
    },
  }),
  addGlobalAttributes: () => [
    {
      types: ['paragraph'],
      attributes: {
        ...styled('align', 'text-align', (value) => (/^(center|right|justify)$/.test(value) ? value : '')),
        ...styled('lineHeight', 'line-height'),
        ...styled('size', 'font-size'),
        indent: {
          default: 0,
          parseHTML: (element: HTMLElement) =>
            clamp(Math.round(parseFloat(/^[\d.]+em$/.exec(element.style.marginLeft)?.[0] ?? '0') / INDENT_EM), 0, MAX_INDENT),
          renderHTML: ({ indent }) => (indent ? { style: `margin-left: ${indent * INDENT_EM}em` } : {}),
        },
      },
    },
  ],
})

const Link = Mark.create({
  name: 'link',
  inclusive: false,
  addAttributes: () => ({ href: { default: null } }),
  parseHTML: () => [{ tag: 'a[href]' }],
  renderHTML: ({ HTMLAttributes }) => ['a', HTMLAttributes, 0],
})

/** A picture on a line of its own. Its proportions are stored with it, so that the text doesn't jump while it loads. */
const Picture = Node.create({
  name: 'picture',
  group: 'block',
  atom: true,
  addAttributes: () => ({ src: { default: '' }, alt: { default: null }, width: { default: null }, ...styled('ratio', 'aspect-ratio') }),
  parseHTML: () => [{ tag: 'img[src]' }],
  renderHTML: ({ HTMLAttributes }) => ['img', mergeAttributes(HTMLAttributes, { class: 'editor--editor-img' })],
  addNodeView:
    () =>
    ({ HTMLAttributes }) => {
      const dom = document.createElement('img')
      dom.loading = 'lazy'
      for (const [name, value] of Object.entries(HTMLAttributes)) if (value !== null) dom.setAttribute(name, value)
      return { dom }
    },
})

const CheckList = TaskList.extend({
  parseHTML: () => [{ tag: 'ul[data-list=check]', priority: 60 }],
  renderHTML: () => ['ul', { 'data-list': 'check' }, 0],
})
const CheckItem = TaskItem.extend({
  parseHTML: () => [{ tag: 'li[data-checked]', priority: 60 }],
  renderHTML: ({ node }) => ['li', { 'data-checked': String(node.attrs.checked) }, 0],
  addNodeView: null,
}).configure({ nested: true })

export const extensions = [
  Document,
  Paragraph,
  Text,
  Bold,
  Italic,
  Underline,
  Strike,
  LetterStyle,
  ParagraphStyle,
  Link,
  Picture,
  HardBreak,
  HorizontalRule,
  BulletList,
  OrderedList,
  ListItem,
  CheckList,
  CheckItem,
  UndoRedo,
  Gapcursor,
]

/** Pictures in an inert document aren't loaded. */
const inert = document.implementation.createHTMLDocument()
const written = new WeakMap<DocumentNode, string>()

/** The HTML of one block. Blocks are never changed, only replaced, so only those that were edited have to be converted again. */
function htmlOf(block: DocumentNode): string {
  let html = written.get(block)
  if (html === undefined) {
    const place = inert.createElement('div')
    place.append(DOMSerializer.fromSchema(block.type.schema).serializeNode(block, { document: inert }))
    // Outside the editor an empty paragraph without a line break would have no height.
    html = handleHtmlImage(place.innerHTML.replace(/(<p\b[^>]*>)<\/p>/g, '$1<br></p>'), true)
    written.set(block, html)
  }
  return html
}

export const isEmptyLine = (block: DocumentNode | null | undefined) => block?.type.name === 'paragraph' && !block.childCount

export const isBlank = (doc: DocumentNode) => doc.childCount === 1 && isEmptyLine(doc.firstChild)

/** The text size and line height of an empty document, even if its text was deleted. Existing text keeps its own. */
export const startingWith = ({ size, lineHeight }: LineStyle) =>
  Extension.create({
    name: 'start',
    addProseMirrorPlugins: () => [
      new Plugin({
        appendTransaction: (_changes, _before, { doc, tr }) =>
          size && isBlank(doc) && !doc.firstChild!.attrs.size
            ? tr.setNodeAttribute(0, 'size', size).setNodeAttribute(0, 'lineHeight', lineHeight)
            : undefined,
      }),
    ],
  })

/** The document at one moment. Its HTML and text are only made when they are needed, so that typing doesn't wait for them. */
export class Content {
  private made: string | undefined

  constructor(private readonly doc: DocumentNode) {}

  /** "" for an empty document. Empty lines at the end are left out. */
  get html(): string {
    const { children } = this.doc
    return (this.made ??= children
      .slice(0, children.findLastIndex((block) => !isEmptyLine(block)) + 1)
      .map(htmlOf)
      .join(''))
  }
  /** The lines with their line breaks. An empty document is "\n", and a picture is just an empty line. */
  get text(): string {
    const { doc } = this
    return `${doc.textBetween(0, doc.content.size, '\n', (leaf) => (leaf.type.name === 'hardBreak' ? '\n' : ''))}\n`
  }
  /** Whether there isn't even a blank, a picture, a video or a sound. */
  get isEmpty(): boolean {
    return this.text === '\n' && !/<(img|video|audio) /i.test(this.html)
  }
}
export const contentOf = (editor: Editor) => new Content(editor.state.doc)

const HEADINGS: Record<string, string> = { H1: '22px', H2: '20px', H3: '18px' }

/**
 * Converts HTML to what a document can contain. `pasted` text comes from elsewhere, so its colours, sizes and fonts are removed.
 * Headings and tables become lines, unless the document `hasBlocks`.
 */
export function toDocumentHtml(html: string, { pasted = false, hasBlocks = false } = {}): string {
  // The content of a template is inert, so its pictures aren't loaded here.
  const template = Object.assign(document.createElement('template'), { innerHTML: cleanHtml(html) })
  const each = (selector: string, change: (element: HTMLElement) => void) =>
    template.content.querySelectorAll<HTMLElement>(selector).forEach(change)
  if (pasted)
    each('[style]', (element) => {
      const { fontWeight, fontStyle, textDecorationLine } = element.style
      element.removeAttribute('style')
      Object.assign(element.style, { fontWeight, fontStyle, textDecorationLine })
    })
  if (!hasBlocks) {
    each('h1, h2, h3, h4, h5, h6', (heading) => {
      const line = document.createElement('p')
      line.innerHTML = `<strong><span style="font-size: ${HEADINGS[heading.tagName] ?? '16px'}">${heading.innerHTML}</span></strong>`
      line.style.textAlign = heading.style.textAlign
      heading.replaceWith(line)
    })
    // A table becomes lines, with its cells side by side.
    each('table', (table) =>
      table.replaceWith(
        ...[...(table as HTMLTableElement).rows].map((row) => {
          const line = document.createElement('div')
          for (const cell of [...row.cells]) line.append(...(line.hasChildNodes() ? ['　'] : []), ...cell.childNodes)
          return line
        }),
      ),
    )
  }
  // The last line break in a paragraph only gives it its height.
  each('br', (lineBreak) => {
    const isLast = !lineBreak.nextSibling && /^(P|DIV|LI|SPAN)$/.test(lineBreak.parentElement?.tagName ?? '')
    if (isLast) lineBreak.remove()
  })
  return template.innerHTML
}
