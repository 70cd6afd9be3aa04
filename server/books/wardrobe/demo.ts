import type { Demo } from '../../demo'

const PIECES = [
  ['纯棉T恤', 't-shirt', '上衣', '夏', 79],
  ['羊毛大衣', 'coat', '上衣', '冬', 899],
  ['直筒牛仔裤', 'jeans', '下装', '秋', 259],
  ['连衣裙', 'dress', '', '夏', 329],
  ['跑鞋', 'running-shoe', '', '春', 459],
  ['高跟鞋', 'high-heeled-shoe', '', '秋', 399],
  ['通勤手提包', 'handbag', '', '', 568.5],
] as const
const pictureOf = (i: number) => `/profile/icon/${PIECES[i % PIECES.length]![1]}.svg`

export async function demo({ call, day, days }: Demo) {
  const ids: Record<string, number> = {}
  const lists = { wardclass: ['上衣', '下装'], wardjijie: ['春', '夏', '秋', '冬'], wardweizhi: ['主卧衣柜'], matchclass: ['通勤'] }
  for (const [category, names] of Object.entries(lists))
    for (const name of names) ids[name] = await call('updateTypeCommon', { name, category })

  for (let i = 0; i < Math.max(PIECES.length, days / 10); i++) {
    const [name, , type, season, price] = PIECES[i % PIECES.length]!
    await call('updateClothes', {
      name,
      img: pictureOf(i),
      type: ids[type],
      season: ids[season],
      location: ids['主卧衣柜'],
      price,
      buyTime: day(i * 10),
    })
  }
  await call('updateClothesMatch', { name: '周一见客户', type: ids['通勤'], imgs: pictureOf(1) })
  await call('updateClothesMatch', { name: '周末看展', imgs: pictureOf(3), remark: '傍晚凉，带一件薄外套' })
  for (let ago = 0; ago < days; ago++)
    if (ago % 4 < 3) await call('updateClothesRecord', { time: day(ago), imgs: `${pictureOf(ago)},${pictureOf(ago + 2)}` }, ago)
  await call('listClothes', { type: 0 })
  await call('listClothesMatch', { name: '周' })
  await call('listClothesRecord', { queryTime: day(0).slice(0, 7) })
}
