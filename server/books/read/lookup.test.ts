import { afterAll, expect, test } from 'vitest'
import type { OperationName } from '../../../model/operations'
import { openTestHouse } from '../../testHouse'
import { KNOWN_ISBN, openTestLibrary } from './testLibrary'

const t = await openTestHouse()
const library = await openTestLibrary(t.house.settings)
afterAll(() => (library.close(), t.close()))
const { token } = t.account()
const ask = async (name: OperationName, data: object) => {
  const reply = await t.call(name, data, { token })
  return reply.code === 200 ? reply.data : reply.msg
}

test('each service gets its own parameters, and all results have the same form', async () => {
  const chinese = await ask('searchBooks', { source: 'douban', keyword: '边城', page: 2 })
  expect(library.asked.at(-1)).toContain('/search.json?q="边城"&language=chi&offset=20&limit=20&fields=')
  expect(chinese).toMatchObject({ total: 23, books: { length: 3 } })
  expect(chinese.books[0]).toEqual({
    id: '/works/W20',
    title: '边城 21',
    authorsText: '沈从文',
    publishYear: 1934,
    publisher: '生活书店',
    isbn: '9787020125654',
    language: 'chi',
    pages: 180,
    subject: ['小说'],
    coverUrl: `${library.url}/covers/b/id/7-M.jpg`,
    coverUrlLarge: `${library.url}/covers/b/id/7-L.jpg`,
    ratingsAverage: 4.25,
    ratingsCount: 8,
    source: '豆瓣读书',
  })

  expect(await ask('searchBooks', { source: 'google', keyword: ' 呐喊 ', page: 3 })).toMatchObject({
    total: 2,
    books: [{ title: '呐喊', publishYear: '1923', isbn: '13', pages: '未知', authorsText: '未知作者' }],
  })
  expect(library.asked.at(-1)).toContain('/books/v1/volumes?q=intitle:呐喊&startIndex=40&')
  expect(await ask('getBookDetail', { key: '/works/W0' })).toMatchObject({ description: '湘西小城的故事。', subjects: ['小说', '湘西'] })
  expect(await ask('getBookByISBN', { isbn: KNOWN_ISBN })).toMatchObject({ title: '围城', authorsText: '钱锺书', source: '扫码查询' })
})

test('empty, strange, invalid and slow replies', async () => {
  const search = (keyword: string) => ask('searchBooks', { source: 'open', keyword })
  expect(await search('nothing')).toEqual({ total: 0, books: [] })
  expect((await search('odd')).books).toMatchObject([
    { authorsText: '未知作者' },
    { title: '未知书名', authorsText: '', pages: '未知', coverUrl: '' },
  ])
  expect([await search('broken'), await search('down')]).toEqual(['图书服务返回的内容无法识别', '图书服务暂时不可用，请稍后再试'])
  for (const isbn of ['1', 'broken', 'down']) expect(await ask('getBookByISBN', { isbn })).toBe(null)
  t.house.settings.bookTimeout = 50
  expect(await ask('getBookByISBN', { isbn: 'slow' })).toBe('图书服务响应超时')
  t.house.settings.bookTimeout = 10_000
})

test('only pictures at the two cover addresses are loaded, whatever the request or a redirect contains', async () => {
  const cover = (path: string) => ask('getBookCover', { url: library.url + path })
  for (const size of 'ML') expect(await cover(`/covers/b/id/7-${size}.jpg`)).toMatch(/^data:image\/png;base64,/)
  expect(await cover('/covers/b/id/9-M.jpg')).toBe('图书服务转向了其他地址')
  expect(await cover('/covers/page')).toBe('只能上传图片')
  for (const path of ['/secret', '/covers/../secret', '/covers/%2e%2e/secret', '/covers.example/secret', '@example.cn/covers/secret'])
    expect(await cover(path)).toMatch(/地址/)
  expect(await ask('getBookDetail', { key: '/works/../secret' })).toBe('书籍编号不正确')
  expect(library.asked.filter((path) => path.includes('secret'))).toEqual([])
})
