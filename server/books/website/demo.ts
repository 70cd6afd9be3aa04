import type { Demo } from '../../demo'

export async function demo({ call, days }: Demo) {
  for (let ago = days; ago > 30; ago -= 7) await call('updateLink', { url: `example.com/weekly/${ago}`, info: '每周好文' }, ago)
  await call('updateLink', { url: 'https://www.example.com/recipes?season=spring', info: '春天的菜', remark: '周末想试的菜谱' })
  await call('updateLink', { url: 'example.org', info: '城市图书馆' })
  const id = await call('updateLink', { url: 'http://weather.example.net', remark: '明天的天气' })
  await call('updateLink', { id, isTop: 1 })
}
