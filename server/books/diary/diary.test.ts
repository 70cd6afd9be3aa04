import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import JSZip from 'jszip'
import mammoth from 'mammoth'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Reading } from '../../call'
import { pictureLibrary } from '../../pictureLibrary'
import { pictureSize } from '../../pictureSize'
import { type TestHouse, openTestHouse } from '../../testHouse'
import { writeDocument } from './wordDocument'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const GIF = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')

async function upload(token: string, picture = GIF): Promise<string> {
  const form = `--x\r\ncontent-disposition: form-data; name="file"; filename="a"\r\ncontent-type: image/*\r\n\r\n`
  const payload = Buffer.concat([Buffer.from(form), picture, Buffer.from('\r\n--x--\r\n')])
  const headers = { token, 'content-type': 'multipart/form-data; boundary=x' }
  return (await t.app.inject({ method: 'POST', url: '/prod-api/common/upload', headers, payload })).json().fileName
}

test('an entry belongs to the day that it is about, and templates have their own list', async () => {
  const { token } = t.account()
  const write = async (data: object) => (await t.call('updateDiary', data, { token })).data as number
  const ids = async (data: object) => (await t.call('listDiary', data, { token })).data.map(({ id }: { id: number }) => id)
  const late = await write({ content: '<p>夜里</p>', time: '2026-02-28 23:59:59' })
  const march = await write({ content: '<p>三月</p>', time: '2026-03-01 00:00:00', address: '江边' })
  const today = await write({ content: '<p>没有时间</p>' })
  expect(await ids({})).toEqual([today, march, late])
  expect(await ids({ time: '2026-02-28' })).toEqual([late])
  expect(await ids({ queryMonth: '2026-03' })).toEqual([today, march])
  expect((await t.call('listDiary', { time: "2026'" }, { token })).code).toBe(500)
  expect((await ids({ isTemplate: 1 })).length).toBeGreaterThan(1)
  // A save that doesn't mention them keeps both.
  await t.call('updateDiary', { id: march, content: '<p>改了</p>', time: '' }, { token })
  expect((await t.call('detailDiary', {}, { token, id: march })).data).toMatchObject({ time: '2026-03-01 00:00:00', address: '江边' })
})

test('a digest contains what lists show, and the next one only what has changed', async () => {
  const { token } = t.account()
  t.at('2026-03-14 08:00:00')
  const old = (await t.call('updateDiary', { content: '<p>旧</p>' }, { token })).data as number
  t.at('2026-03-14 09:00:00')
  const content = '<p>看<b>花</b></p><img style="width:100%" src="/prod-api/a.jpg"><img src="b.jpg"><table><tr><td>甲</td></tr></table>'
  const recent = (await t.call('updateDiary', { content }, { token })).data as number
  const ask = async (data: object) => (await t.call('listDiary', { digest: 1, ...data }, { token })).data
  const revision = +t.house.clock()
  expect(await ask({ since: revision })).toEqual([
    {
      id: recent,
      revision,
      time: '2026-03-14 09:00:00',
      createTime: '2026-03-14 09:00:00',
      updateTime: '2026-03-14 09:00:00',
      picture: '/prod-api/a.jpg',
      body: '<p>看<b>花</b></p><tr><td>甲</td></tr>',
    },
    { id: old },
  ])
})

test('if the clock was ahead for a while, later entries still appear', async () => {
  const { token } = t.account()
  const save = async (data: object) => (await t.call('updateDiary', data, { token })).data as number
  const ask = async (since: number) =>
    (await t.call('listDiary', { digest: 1, since }, { token })).data as { id: number; revision?: number }[]
  const newest = (rows: { revision?: number }[]) => Math.max(...rows.map(({ revision = 0 }) => revision))
  t.at('2027-03-14 08:00:00')
  await save({ content: '一' })
  const before = await ask(0)
  t.at('2026-03-14 08:00:00')
  const first = await save({ content: '二' })
  const seen = await ask(newest(before))
  t.at('2026-03-14 09:00:00')
  const second = await save({ content: '三' })
  const whole = (rows: { id: number; revision?: number }[]) => rows.filter(({ revision }) => revision).map(({ id }) => id)
  expect(whole(seen)).toEqual(expect.arrayContaining([first]))
  expect(whole(await ask(newest(seen)))).toEqual(expect.arrayContaining([second]))
  expect(whole(await ask(newest(seen) + 1))).not.toContain(first)
})

test('the Word file contains the chosen entries in order, and only pictures that the user has uploaded', async () => {
  const { token } = t.account()
  const other = t.account('乙').token
  const write = async (content: string, time: string, by = token) =>
    (await t.call('updateDiary', { content, time }, { token: by })).data as number
  const own = await upload(token)
  const foreign = await upload(other)
  const first = await write(
    `<p>甲\u0001<b>粗</b></p><ul data-list="check"><li data-checked="true"><p>买菜</p></li></ul><ol><li><p>一</p></li></ol><img src="/prod-api${own}">`,
    '2026-03-01 08:05:00',
  )
  const second = await write(
    `<p>乙 &lt;3</p><p><br></p><img src="https://example.com${foreign}"><img src="/prod-api/profile/upload/../../tessaly.db">`,
    '2026-03-02 21:30:00',
  )
  const strange = await write('<p>别人的</p>', '2026-03-03 08:00:00', other)
  const { data } = await t.call('exportWordDiary', { ids: `${second},${strange},999999,${first}` }, { token })
  const { value: html } = await mammoth.convertToHtml({ buffer: data })
  const text = html
    .replace(/<img[^>]*>/g, '(图)')
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
  expect(text).toBe('2026年3月2日 周一 21:30 乙 &lt;3 [图片] [图片] 2026年3月1日 周日 08:05 甲 粗 ☑ 买菜 一 (图)')

  // Some phones save any reply as a file. They mustn't do that with a refusal.
  const url = `/prod-api/modules/diary/exportWord?ids=`
  const status = async (ids: string, token: string) => (await t.app.inject({ url: url + ids, headers: { token } })).statusCode
  expect(await status(String(first), '')).toBe(401)
  expect(await status(String(strange), token)).toBe(400)
})

test('the Word file has real tables, and code keeps its lines', async () => {
  const { token } = t.account()
  const cells =
    '<tr><th colspan="2">账</th></tr><tr><td><p>早</p><ul><li>粥</li></ul></td><td><table><tr><td>内</td></tr></table></td></tr>'
  const code = '<pre class="language-css">\na {\n  color: <b>red</b>\n}\n</pre>'
  const { data: ids } = await t.call('updateDiary', { content: `<table><tbody>${cells}</tbody></table>${code}<p>一\n二</p>` }, { token })
  const { data } = await t.call('exportWordDiary', { ids }, { token })
  const { value: html } = await mammoth.convertToHtml({ buffer: data })
  const table = '<tr><td><p>早</p><ul><li>粥</li></ul></td><td><table><tr><td><p>内</p></td></tr></table></td></tr>'
  expect(html.replace(/<(\/?)(strong|th|thead|tbody)\b[^>]*>/g, '')).toContain(table)
  expect(html).toContain('colspan="2"')
  expect(html).toContain('<p>a {<br />  color: <strong>red</strong><br />}</p><p>一<br />二</p>')
})

test('a text looks the same in the Word file as in the editor', async () => {
  const { token } = t.account()
  const item = (text: string, inner = '') => `<li><p>${text}</p>${inner}</li>`
  const content =
    `<p><span style="color: rgb(253, 49, 54);">红</span></p><ul data-list="check"><li data-checked="false"><p>做饭</p></li></ul>` +
    `<ol>${item('一', `<ol>${item('里')}</ol>`)}${item('二', '<p>续</p>')}</ol><ol>${item('另')}</ol><img src="/prod-api${await upload(token)}">`
  const { data: ids } = await t.call('updateDiary', { content }, { token })
  const file = await JSZip.loadAsync((await t.call('exportWordDiary', { ids }, { token })).data)
  const [text, styles] = await Promise.all(['document', 'styles'].map((name) => file.file(`word/${name}.xml`)!.async('text')))
  const paragraphs = new Map(text!.match(/<w:p>.*?<\/w:p>/g)!.map((xml) => [xml.replace(/<[^>]*>/g, ''), xml]))

  expect(paragraphs.get('红')).toContain('<w:color w:val="fd3136"/>')
  expect([...paragraphs.keys()]).toContain('☐ 做饭')
  const [first, inner, second, goesOn, other] = [...'一里二续另'].map((text) => /numId w:val="(\d+)"/.exec(paragraphs.get(text)!)?.[1])
  expect([second, goesOn, new Set([first, inner, other, undefined]).size]).toEqual([first, undefined, 4])
  // Spacing without this rule would cut pictures to the height of a line.
  for (const spacing of (text! + styles!).match(/<w:spacing [^>]*w:line=[^>]*>/g)!) expect(spacing).toContain('w:lineRule="auto"')
})

test.skipIf(!(await pictureLibrary()))('WebP pictures and sideways photos are converted for the Word file', async () => {
  const { default: sharp } = await import('sharp')
  const { token } = t.account()
  const drawn = (background: string) => sharp({ create: { width: 60, height: 20, channels: 3, background } })
  const pictures = [await drawn('red').webp().toBuffer(), await drawn('blue').withMetadata({ orientation: 6 }).jpeg().toBuffer()]
  const paths = await Promise.all(pictures.map((picture) => upload(token, picture)))
  const { data: ids } = await t.call('updateDiary', { content: paths.map((path) => `<img src="/prod-api${path}">`).join('') }, { token })
  const file = await JSZip.loadAsync((await t.call('exportWordDiary', { ids }, { token })).data)
  const found = await Promise.all(file.file(/^word\/media\//).map((entry) => entry.async('nodebuffer')))
  const seen = found
    .map((picture) => pictureSize(picture))
    .map(({ type, width, height, orientation }) => [type, width, height, orientation])
  expect(seen.sort((a, b) => Number(b[1]) - Number(a[1]))).toEqual([
    ['jpg', 60, 20, undefined],
    ['jpg', 20, 60, undefined],
  ])
  expect(readdirSync(join(t.house.settings.dataDir, 'profile/unfinished'))).toEqual([])
})

test("the Word file isn't written any further if the user has gone", async () => {
  const asker = new AbortController()
  let written = 0
  async function* entries() {
    for (; written < 3; written++) {
      if (written === 1) asker.abort()
      yield []
    }
  }
  const call = { house: t.house, signal: asker.signal, alone: async () => {} } as Partial<Reading> as Reading
  await expect(writeDocument(call, '日记', entries())).rejects.toThrow('aborted')
  expect(written).toBe(1)
  // The next one in the queue gets its document.
  const { content } = await writeDocument({ ...call, signal: new AbortController().signal }, '日记', entries())
  expect(String((await buffer(content)).subarray(0, 2))).toBe('PK')
})
