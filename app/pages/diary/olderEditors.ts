import { type Editor, createDocument } from '@tiptap/core'
import { MAX_UPLOAD_BYTES, MAX_UPLOAD_MB } from '@model/upload'
import { pictureSource, playerSource } from '@/common/sources'
import { blocks } from '@/components/cu-editor/blocks'
import { insertLine, insertText, picturesOf, writeOn } from '@/components/cu-editor/commands'
import { isBlank, toDocumentHtml } from '@/components/cu-editor/document'
import { players } from '@/components/cu-editor/players'
import type { EditorVariant, OwnTool } from '@/components/cu-editor/variants'
import type { GlyphName } from '@/components/glyphs'
import TextSheet from '@/components/sheets/TextSheet.vue'
import { clock } from '@/shell/clock'
import { actionSheet, ask, modal } from '@/shell/dialogs'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { pickNumbers } from '@/shell/pickers'
import { chooseFiles, uploadAwaited } from '@/shell/pictures'
import { router } from '@/shell/router'
import { pictureUrl } from '@/utils/pictureUrl'
import BoxSheet from './BoxSheet.vue'
import { diaryEditor } from './variant'

/* The two older editors are the diary's editor with more tools. Everything that the tools do can be undone. */

const older: EditorVariant = { ...diaryEditor, placeholder: '开始输入...', start: undefined, more: [...blocks, ...players] }

/** A tool that inserts the block that `make` returns. */
const inserting = (text: string, glyph: GlyphName, make: () => string | undefined | Promise<string | undefined>): OwnTool => ({
  text,
  glyph,
  async run(editor) {
    const html = await make()
    if (html) insertLine(editor, createDocument(html, editor.schema).firstChild!)
  },
})

/** A tool that gives the selected letters or lines a style, or removes it. */
function styling(text: string, glyph: GlyphName, type: 'textStyle' | 'paragraph', name: string, value: string): OwnTool {
  const isOn = (editor: Editor) => editor.getAttributes(type)[name] === value
  function run(editor: Editor) {
    const style = { [name]: isOn(editor) ? null : value }
    return type === 'paragraph' ? editor.commands.updateAttributes(type, style) : editor.commands.setMark(type, style)
  }
  return { text, glyph, isOn, run }
}

const script = (text: string, glyph: GlyphName, mark: string): OwnTool => ({
  text,
  glyph,
  isOn: (editor) => editor.isActive(mark),
  run: (editor) => editor.commands.toggleMark(mark),
})

/** Returns the key of the chosen text. */
const chooseFrom = (texts: Record<string, string>) => actionSheet(Object.entries(texts).map(([key, text]) => ({ key, text })))

const askAddress = (title: string, text: string | undefined, fits: (address: string) => unknown) =>
  ask<string>(TextSheet, {
    title,
    text,
    placeholder: 'https://',
    max: 8000,
    missing: '请输入链接',
    complaint: (address: string) => !fits(address) && '链接格式不正确',
  })

/** Once the new picture is uploaded, it replaces the selected one. */
async function replacePicture(editor: Editor, choosePictures: (count: number) => unknown) {
  const { from } = editor.state.selection
  const [old, count] = [editor.state.doc.nodeAt(from), picturesOf(editor).length]
  await choosePictures(1)
  if (!editor.isDestroyed && picturesOf(editor).length > count && editor.state.doc.nodeAt(from) === old)
    editor.commands.deleteRange({ from, to: from + 1 })
}

const chooseSource = () => chooseFrom({ phone: '本地选取', web: '远程链接' })

const picture: OwnTool = {
  text: '图片',
  glyph: 'image',
  async run(editor, choosePictures) {
    const from = await chooseSource()
    const selected: string | undefined = editor.getAttributes('picture').src
    if (from !== 'web') return from && (selected ? replacePicture(editor, choosePictures) : choosePictures(9))
    const src = await askAddress('图片链接', selected, pictureSource)
    if (!src || src === selected) return
    if (selected) editor.commands.updateAttributes('picture', { src, ratio: null })
    else insertLine(editor, editor.schema.nodes.picture!.create({ src, width: '100%' }))
  },
}

/** A tool that inserts a player for the address that `find` returns. If a player is selected, it gets the new address. */
const playing = (text: string, glyph: GlyphName, type: string, find: (selected?: string) => Promise<string | undefined>): OwnTool => ({
  text,
  glyph,
  async run(editor) {
    const selected: string | undefined = editor.getAttributes(type).src
    const src = playerSource((await find(selected)) ?? '')
    if (!src || editor.isDestroyed) return
    if (selected) editor.commands.updateAttributes(type, { src })
    else insertLine(editor, editor.schema.nodes[type]!.create({ src }))
  },
})

async function uploadVideo() {
  const [file] = await chooseFiles({ accept: 'video/mp4,video/quicktime,video/webm' })
  if (!file) return
  if (file.size > MAX_UPLOAD_BYTES) return void toast(`视频不能超过${MAX_UPLOAD_MB}MB`)
  showLoading('上传中', true)
  const sent = await uploadAwaited(file)
  hideLoading()
  return sent.error === undefined ? pictureUrl(sent.fileName) : void toast(sent.msg || '视频上传失败')
}

const video = playing('视频', 'video-camera', 'video', async (selected) => {
  const from = await chooseSource()
  return from && (from === 'web' ? askAddress('视频链接', selected, playerSource) : uploadVideo())
})
const audio = playing('音频', 'speaker-high', 'audio', (selected) => askAddress('音频链接', selected, playerSource))

const link: OwnTool = {
  text: '链接地址',
  glyph: 'link',
  onlyWhenOn: true,
  isOn: (editor) => editor.isActive('link'),
  async run(editor) {
    const href = await askAddress('链接地址', editor.getAttributes('link').href, (address) => /^https?:\/\//i.test(address))
    if (href) editor.chain().extendMarkRange('link').setMark('link', { href }).run()
  },
}

/** The editor for texts made of blocks. Each screen creates its own, which remembers the size of the last table. */
export function blockEditor(): EditorVariant {
  let size: readonly [number, number] = [1, 1]
  async function table() {
    const wheels = [
      { min: 1, max: 9, unit: '行' },
      { min: 1, max: 5, unit: '列' },
    ] as const
    const chosen = await pickNumbers(wheels, size, '插入表格')
    if (!chosen) return
    size = chosen
    return `<table>${`<tr>${'<td></td>'.repeat(size[1])}</tr>`.repeat(size[0])}</table>`
  }
  return {
    ...older,
    insertions: ['divider'],
    tools: [
      link,
      picture,
      video,
      audio,
      { text: '文本', glyph: 'text-t', run: writeOn },
      inserting('标题', 'text-h', async () => {
        const tag = await chooseFrom({ h1: '大标题', h3: '中标题', h5: '小标题' })
        return tag && `<${tag}>标题</${tag}>`
      }),
      inserting('引用', 'quotes', () => '<blockquote>引用</blockquote>'),
      inserting('表格', 'table', table),
      inserting('代码', 'code', async () => {
        const language = await chooseFrom({ css: 'css', javascript: 'javascript', json: 'json' })
        return language && `<pre class="language-${language}">${language} code</pre>`
      }),
      inserting('模板', 'article', () => ask<string>(BoxSheet)),
      {
        text: '清空',
        glyph: 'trash',
        run: async (editor) => (await modal({ text: '确定清空内容吗？', danger: true })) && editor.commands.clearContent(),
      },
    ],
  }
}

/** The editor with all formats and with the server's templates. */
export const formatEditor: EditorVariant = {
  ...older,
  insertions: ['album', 'divider'],
  sizes: [...older.sizes, 24],
  colours: [...older.colours, '#0000ff'],
  pictureAlt: '图像',
  quality: () => undefined,
  tools: [
    { text: '模板', glyph: 'article', run: () => router.open('/pages/diary/template') },
    { text: '日期', glyph: 'calendar-blank', run: (editor) => insertText(editor, clock.today().split('-').map(Number).join('/')) },
    {
      text: '标题',
      glyph: 'text-h',
      isOn: (editor) => editor.isActive('heading', { level: 1 }),
      run: (editor) => editor.commands.toggleNode('heading', 'paragraph', { level: 1 }),
    },
    styling('两端对齐', 'text-align-justify', 'paragraph', 'align', 'justify'),
    styling('段前距', 'arrow-line-up', 'paragraph', 'marginTop', '20px'),
    styling('段后距', 'arrow-line-down', 'paragraph', 'marginBottom', '20px'),
    styling('字间距', 'arrows-out-line-horizontal', 'textStyle', 'letterSpacing', '2em'),
    styling('字体', 'text-t', 'textStyle', 'fontFamily', 'Pacifico, cursive'),
    styling('背景色', 'highlighter', 'textStyle', 'backgroundColor', '#00ff00'),
    styling('从右到左', 'arrow-left', 'paragraph', 'dir', 'rtl'),
    script('下标', 'text-subscript', 'sub'),
    script('上标', 'text-superscript', 'sup'),
    { text: '清除格式', glyph: 'eraser', run: (editor) => editor.commands.unsetAllMarks() },
    { text: '清空', glyph: 'trash', run: (editor) => editor.commands.clearContent() },
  ],
}

/** Replaces the whole text with a template. If there is any text, the user is asked first. */
export async function applyTemplate(editor: Editor, html: string) {
  if (isBlank(editor.state.doc) || (await modal({ text: '模板会替换已写的内容，是否继续？', confirm: '替换', danger: true })))
    editor.commands.setContent(toDocumentHtml(html, { hasBlocks: true }))
}
