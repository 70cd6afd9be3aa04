import { COLOURS, SHAPES } from '../../../model/books/poop'
import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  for (let ago = days; ago > 0; ago--) {
    if (ago % 8 === 5) continue
    const isHard = ago % 8 === 4
    const visit = {
      time: `${day(ago)} 07:${10 + ((ago * 7) % 45)}`,
      duration: (isHard ? 600 : 170) + ((ago * 37) % 200),
      shape: SHAPES[isHard ? 1 : [3, 3, 2, 3, 4][ago % 5]!]!.value,
      color: COLOURS[isHard ? 2 : ago % 3 ? 1 : 0]!.value,
      quantity: isHard ? '少量' : '一般',
      sensation: isHard ? '困难' : '轻松',
      smell: '无',
      bleeding: ago === 12 ? 1 : 0,
      abdominalFeeling: isHard ? '腹胀' : '无腹胀',
      location: '家',
      remark: isHard ? '这两天水喝少了' : '',
    } as const
    await call('updateStool', visit, ago)
    if (ago % 9 === 1)
      await call(
        'updateStool',
        { ...visit, time: `${day(ago)} 14:20`, shape: SHAPES[5]!.value, location: '公司', remark: '中午吃了辣' },
        ago,
      )
  }
  await call('listStool', { queryMonth: day(1).slice(0, 7) })
}
