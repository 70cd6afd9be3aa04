/*
 * Builds the additional nodes, marks and attributes of the document as one list of extensions.
 * `block` gives a node the same tag for reading and writing, and spreads its config last so that a
 * block can replace either rule. Rows and cells belong to no group, so they only fit where a table
 * or a row asks for them by name.
 */
import { Extension, Mark, Node, type NodeConfig } from '@tiptap/core'
import { styled } from './document'

/* Blocks that only some variants of the editor can have. The others turn them into lines of text. */

const block = (name: string, tag: string, config: Partial<NodeConfig>) =>
  Node.create({ name, defining: true, parseHTML: () => [{ tag }], renderHTML: ({ HTMLAttributes }) => [tag, HTMLAttributes, 0], ...config })

/**
 * Each of the two marks excludes the other, so text can't be raised and lowered at once.
 */
const script = (name: string, excludes: string) =>
  Mark.create({ name, excludes, parseHTML: () => [{ tag: name }], renderHTML: () => [name, 0] })

export const blocks = [
  Node.create({
    name: 'heading',
    group: 'block',
    content: 'inline*',
    defining: true,
    // The level isn't written as an attribute, because `renderHTML` puts it into the tag: level 2
    // becomes `h2`.
    addAttributes: () => ({ level: { default: 1, rendered: false }, ...styled('align', 'text-align') }),
    parseHTML: () => [1, 2, 3, 4, 5, 6].map((level) => ({ tag: `h${level}`, attrs: { level } })),
    renderHTML: ({ node, HTMLAttributes }) => [`h${node.attrs.level}`, HTMLAttributes, 0],
  }),
  block('quotation', 'blockquote', { group: 'block', content: 'block+' }),
  block('code', 'pre', {
    group: 'block',
    content: 'text*',
    marks: '',
    code: true,
    addAttributes: () => ({ class: { default: null } }),
    // Without this, parsing would collapse the spaces and line breaks of the code.
    parseHTML: () => [{ tag: 'pre', preserveWhitespace: 'full' }],
  }),
  block('box', 'div', {
    group: 'block',
    content: 'block+',
    addAttributes: () => ({ 'data-box': { default: 'card' } }),
    // A `div` without `data-box` doesn't match, so ordinary wrappers in pasted HTML don't become
    // boxes.
    parseHTML: () => [{ tag: 'div[data-box]' }],
  }),
  block('table', 'table', {
    group: 'block',
    content: 'row+',
    isolating: true,
    // The rows are direct children of the table node. The `tbody` exists only in the HTML.
    renderHTML: () => ['table', { 'data-box': 'table' }, ['tbody', 0]],
  }),
  block('row', 'tr', { content: 'cell+', isolating: true }),
  block('cell', 'td', {
    content: 'block+',
    isolating: true,
    addAttributes: () => ({ colspan: { default: null }, rowspan: { default: null } }),
    // Header cells are read as plain cells, and so are written back as `td`.
    parseHTML: () => [{ tag: 'td' }, { tag: 'th' }],
  }),
  script('sub', 'sup'),
  script('sup', 'sub'),
  Extension.create({
    name: 'moreStyles',
    // These attributes are added to types that are defined elsewhere.
    addGlobalAttributes: () => [
      { types: ['textStyle'], attributes: { ...styled('letterSpacing', 'letter-spacing'), ...styled('fontFamily', 'font-family') } },
      {
        types: ['paragraph'],
        attributes: { ...styled('marginTop', 'margin-top'), ...styled('marginBottom', 'margin-bottom'), dir: { default: null } },
      },
    ],
  }),
]
