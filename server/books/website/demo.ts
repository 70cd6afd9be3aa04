import type { Demo } from '../../demo'

export async function demo({ call }: Demo) {
  await call('updateLink', { url: 'https://www.example.com/recipes?season=spring', info: '春天的菜', remark: '周末想试的菜谱' })
  await call('updateLink', { url: 'example.org', info: '城市图书馆' })
  const id = await call('updateLink', { url: 'http://weather.example.net', remark: '明天的天气' })
  await call('updateLink', { id, isTop: 1 })
}
