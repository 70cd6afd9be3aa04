import { clamp } from '@model/decimal'
import type { Editor } from '@tiptap/core'
import { redoDepth, undoDepth } from '@tiptap/pm/history'
import { type Node as DocumentNode, Fragment, Slice } from '@tiptap/pm/model'
import { type EditorState, NodeSelection, Selection, TextSelection } from '@tiptap/pm/state'
import { MAX_INDENT, isEmptyLine } from './document'
import type { Format, FormatName, Formats, LineStyle, Picture } from './formats'

/* What the tools do to a document. */

/** The formats at the selection. */
export function formatsOf(editor: Editor): Formats {
  const { fontSize, color, backgroundColor } = editor.getAttributes('textStyle')
  const { align, lineHeight, size } = editor.getAttributes('paragraph')
  const lists = { orderedList: 'ordered', bulletList: 'bullet', taskList: 'check' } as const
  const { $from } = editor.state.selection
  let list: Formats['list']
  for (let depth = $from.depth; depth > 0 && !list; depth--) list = lists[$from.node(depth).type.name as keyof typeof lists]
  return {
    bold: editor.isActive('bold'),
    italic: editor.isActive('italic'),
    underline: editor.isActive('underline'),
    strike: editor.isActive('strike'),
    fontSize: fontSize ?? size ?? '16px',
    color,
    backgroundColor,
    align,
    lineHeight,
    list,
    canUndo: undoDepth(editor.state) > 0,
    canRedo: redoDepth(editor.state) > 0,
  }
}

/** Applies a format to the selection. Without a value the format is switched on or off. */
export function applyFormat(editor: Editor, name: FormatName, value?: Format) {
  const { commands, state } = editor
  switch (name) {
    case 'bold':
    case 'italic':
    case 'underline':
    case 'strike':
      if (value === undefined) commands.toggleMark(name)
      else if (value) commands.setMark(name)
      else commands.unsetMark(name)
      break
    case 'fontSize':
    case 'color':
    case 'backgroundColor':
      commands.setMark('textStyle', { [name]: String(value).toLowerCase() })
      break
    case 'align':
      commands.updateAttributes('paragraph', { align: value === 'left' ? null : value })
      break
    case 'lineHeight':
      commands.updateAttributes('paragraph', { lineHeight: String(value) })
      break
    case 'list':
      if (value === 'ordered') commands.toggleOrderedList()
      else if (value === 'bullet') commands.toggleBulletList()
      else commands.toggleTaskList()
      break
    case 'indent': {
      const step = Number(value)
      const item = ['taskItem', 'listItem'].find((type) => editor.isActive(type))
      if (item) void (step > 0 ? commands.sinkListItem(item) : commands.liftListItem(item))
      else {
        const { indent } = state.selection.$from.parent.attrs
        commands.updateAttributes('paragraph', { indent: clamp(indent + step, 0, MAX_INDENT) })
      }
    }
  }
}

/** The text size and line height at a position, or of the last text before it. New lines continue with them. */
function lineStyleAt(doc: DocumentNode, place: number): LineStyle {
  const { size, lineHeight } = Selection.findFrom(doc.resolve(place), -1, true)?.$from.parent.attrs ?? {}
  return { size, lineHeight }
}
const newLine = (doc: DocumentNode, place: number, text?: DocumentNode) =>
  doc.type.schema.nodes.paragraph!.create(lineStyleAt(doc, place), text)

/** Pasted lines without a text size or line height get those of the text around them. */
export function inLineStyle({ doc, selection }: EditorState, { content, openStart, openEnd }: Slice): Slice {
  const { size, lineHeight } = lineStyleAt(doc, selection.from)
  const styled = (nodes: Fragment): Fragment =>
    Fragment.from(
      nodes.content.map((node) => {
        const { type, attrs } = node
        if (!node.isTextblock) return node.isLeaf ? node : node.copy(styled(node.content))
        return type.create({ ...attrs, size: attrs.size ?? size, lineHeight: attrs.lineHeight ?? lineHeight }, node.content)
      }),
    )
  return new Slice(styled(content), openStart, openEnd)
}

/** Where something is inserted: it replaces the selected text, or goes on an empty line below the selected picture. */
function insertion(state: EditorState) {
  const { tr, selection } = state
  if (selection instanceof NodeSelection) {
    if (!isEmptyLine(tr.doc.nodeAt(selection.to))) tr.insert(selection.to, newLine(tr.doc, selection.to))
    tr.setSelection(TextSelection.create(tr.doc, selection.to + 1))
  }
  return { tr, marks: state.storedMarks ?? tr.selection.$from.marks() }
}

/** Inserts a picture or a divider on a line of its own. The cursor moves to the line below. */
export function insertLine({ state, view }: Editor, node: DocumentNode) {
  const { tr, marks } = insertion(state)
  const { $from, $to } = tr.selection
  const below = newLine(tr.doc, $from.pos)
  // An empty line is replaced. Text after the cursor moves to the line below.
  if ($from.depth === 1 && $from.sameParent($to) && !$from.parent.content.size)
    tr.replaceWith($from.before(), $to.after(), [node, below]).setSelection(
      TextSelection.create(tr.doc, $from.before() + node.nodeSize + 1),
    )
  else tr.replaceSelection(new Slice(Fragment.from([node, below]), 0, 1))
  view.dispatch(tr.setStoredMarks(marks).scrollIntoView())
}

/** Inserts plain text. Each of its lines becomes a paragraph. */
export function insertText({ state, view }: Editor, text: string) {
  const { tr, marks } = insertion(state)
  const lines = text.split('\n').map((line) => newLine(tr.doc, tr.selection.from, line ? state.schema.text(line, marks) : undefined))
  view.dispatch(
    tr
      .replaceSelection(new Slice(Fragment.from(lines), 1, 1))
      .setStoredMarks(marks)
      .scrollIntoView(),
  )
}

export function picturesOf({ state }: Editor): Picture[] {
  const found: Picture[] = []
  state.doc.descendants((node, at) => {
    if (node.type.name === 'picture') found.push({ at, src: node.attrs.src })
  })
  return found
}

/** Moves the cursor to the end of the text. If the last line isn't empty, a new one is added. */
export function writeOn({ state, view }: Editor) {
  const { doc, tr } = state
  if (!isEmptyLine(doc.lastChild)) tr.insert(doc.content.size, newLine(doc, doc.content.size))
  view.dispatch(tr.setSelection(TextSelection.atEnd(tr.doc)).scrollIntoView())
  view.focus()
}
