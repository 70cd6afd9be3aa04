import type { Demo } from '../../demo'

const lines = (...texts: string[]) => texts.map((text) => `<p style="line-height: 1.5; font-size: 15px">${text}</p>`).join('')

export async function demo({ call, day, days }: Demo) {
  const write = (ago: number, clock: string, content: string, address = '') =>
    call('updateDiary', { time: `${day(ago)} ${clock}:00`, content, address }, ago)

  for (let ago = days; ago > 30; ago--) await write(ago, '22:00', lines('平常的一天。傍晚沿着江走了很久，风里有一点点海的味道。'))
  await write(27, '22:10', lines('搬家第一晚。纸箱还堆在客厅，灯也只装好了一半，可是窗外能看见河。'), '河滨路')
  await write(21, '21:30', lines('下班走回家，路过小学，广播里在放很老的歌。', '忽然想起外婆教我认的第一个字是“月”。'))
  await write(
    14,
    '20:45',
    `${lines('和大学同学聚餐，七个人只来了四个。')}<ul><li><p>小林升职了</p></li><li><p>阿杰要当爸爸</p></li><li><p>我说我在学做面包，他们都不信</p></li></ul>`,
    '老城厢 · 家常菜馆',
  )
  await write(9, '07:20', lines('第一次五点半自然醒。泡了茶，看天慢慢亮起来。'))
  await write(4, '23:05', lines('今天有点丧。把想说的话写下来，好像就没那么重了。', '明天早点出门，走一走。'))
  await write(1, '21:40', lines('面包成功了！外壳会响的那种。', '切开还是热的，抹了黄油，一个人吃掉半条。'), '家里')
  await write(
    0,
    '08:15',
    `<p style="font-size: 15px"><strong><span style="font-size: 17px">今天想做的事</span></strong></p><ul data-list="check"><li data-checked="true"><p>晒被子</p></li><li data-checked="false"><p>给妈妈打电话</p></li></ul>${lines('阳光很好，适合什么都不急。')}`,
  )
}
