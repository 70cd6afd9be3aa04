import type { Demo } from '../../demo'

const FILMS = ['海边的夏天', '最后一班夜车', '云上的邮局', '长街灯火', '雪落之前']

export async function demo({ call, day, days }: Demo) {
  for (let ago = days - 2, i = 0; ago > 0; ago -= 6, i++) {
    const facts = { director: '林远', leadActor: '周晴,许一舟', releaseYear: day(ago).slice(0, 4), region: '中国大陆', tag: '剧情,治愈' }
    const seen = { status: 1, myScore: ([5, 4, 3] as const)[i % 3], watchDate: day(ago) } as const
    await call('updateVideo', { name: FILMS[i % FILMS.length], duration: 95 + (i % 5) * 9, doubanScore: 8.2, ...facts, ...seen }, ago)
  }
  await call('updateVideo', { name: '深海来信', type: 2, status: 2, totalEpisodes: 6, duration: 50, releaseYear: '2023' }, 9)

  const series = { name: '小镇食堂', type: 1, director: '陈岚', totalEpisodes: 12, duration: 45, myScore: 4, releaseYear: '2024' } as const
  const id = await call('updateVideo', { ...series, watchDate: day(7), comment: '每一集都想跟着做一道菜。' }, 7)
  for (let episode = 1; episode <= 8; episode++)
    await call('updateVideoLog', { videoId: id, time: day(8 - episode), episode, duration: 45 }, 8 - episode)
  await call('updateVideo', { id, currentEpisode: 8 })

  const slip = await call('updateVideo', { name: '记错的片名' })
  await call('deleteVideoLog', { id: await call('updateVideoLog', { videoId: slip, time: day(0) }) })
  await call('deleteVideo', { id: slip })
  await call('listVideo', {})
  await call('detailsVideo', { id })
  await call('listVideoLog', { videoId: id })
  await call('appCountVideo', { queryTime: day(0).slice(0, 7) })
}
