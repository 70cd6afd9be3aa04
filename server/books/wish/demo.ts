import type { Demo } from '../../demo'

/** A task has a name, and a note if it is done. */
const WISHES: [name: string, color: string, tasks: [name: string, note?: string][]][] = [
  ['去看一次极光', '#A8B8C4', [['办好护照', '比想象中快'], ['存够旅费'], ['订机票和小木屋'], ['学会拍星空']]],
  ['学会弹一首曲子', '#FEC16D', [['买一把吉他', '挑了一下午'], ['练熟四个和弦', '手指终于不疼了'], ['完整弹唱一遍']]],
  [
    '给爸妈做一桌菜',
    '#D4B8B8',
    [
      ['定下菜单', ''],
      ['周末回家下厨', '妈妈说红烧肉比她做的好吃'],
    ],
  ],
]

export async function demo({ call, days }: Demo) {
  for (const [name, color, tasks] of WISHES) {
    const pid = await call('updateWish', { name, color }, 28)
    for (const [i, [name, remark]] of tasks.entries()) {
      const id = await call('updateWishSub', { pid, name }, 28)
      if (remark !== undefined) await call('updateWishSub', { id, remark, status: 1 }, 20 - 8 * i)
    }
  }
  for (let ago = days; ago > 30; ago -= 30) {
    const pid = await call('updateWish', { name: '读完一本厚书' }, ago)
    for (const name of ['上卷', '下卷']) await call('updateWishSub', { pid, name, status: 1 }, ago)
  }

  // A wish that was given up.
  const pid = await call('updateWish', { name: '养一只猫' })
  const id = await call('updateWishSub', { pid, name: '问问房东' })
  await call('listWishSub', { pid })
  await call('deleteWishSub', { id })
  await call('deleteWish', { id: pid })
  await call('listWish', {})
}
