import { monthOf } from '../../../model/day'
import type { Demo } from '../../demo'

const titles: [name: string, author: string, totalPage: number, shelf: number, excerpt: string][] = [
  ['浮生六记', '沈复', 216, 0, '布衣菜饭，可乐终身，不必作远游计也。'],
  ['朝花夕拾', '鲁迅', 168, 0, '不必说碧绿的菜畦，光滑的石井栏，高大的皂荚树，紫红的桑椹。'],
  ['论语', '孔子', 320, 1, '知之者不如好之者，好之者不如乐之者。'],
  ['世说新语', '刘义庆', 452, 1, '吾本乘兴而行，兴尽而返，何必见戴？'],
]

export async function demo({ call, day, days }: Demo) {
  const shelves: number[] = []
  for (const name of ['散文随笔', '经典']) shelves.push(await call('updateTypeCommon', { name, category: 'bookshelf' }))

  let [bookId, left, read] = [0, 0, 0]
  for (let ago = days, n = 0; ago >= 0; ago--) {
    if (ago % 5 === 3) continue
    if (!left) {
      const [name, author, totalPage, shelf, excerpt] = titles[n++ % titles.length]!
      const facts = { totalPage, wordCount: String(totalPage * 600), price: '39.80', type: n % 2 ? 1 : 0 } as const
      bookId = await call('updateBook', { name, author, category: shelves[shelf], ...facts }, ago)
      await call('updateBookRecords', { bookId, page: '12', excerpt, remark: '读到这里，停下来想了很久。' }, ago)
      ;[left, read] = [totalPage, 0]
    }
    const pages = Math.min(left, 14 + ((ago * 7) % 19))
    const startTime = `${day(ago)} 0${7 + (ago % 2)}:10:00`
    await call('updateBookLog', { bookId, time: 20 + 10 * (ago % 4), startTime, startPage: read + 1, endPage: read + pages }, ago)
    read += pages
    left -= pages
  }
  await call('updateBook', { name: '红楼梦', author: '曹雪芹', totalPage: 1606, status: 1, category: shelves[1] }, 2)
  await call('listBookCount', { queryMonth: monthOf(day(0)) })
  await call('appProgressBook', { id: bookId })
  await call('AppCountBook', { bookId, queryTime: monthOf(day(0)) })
}
