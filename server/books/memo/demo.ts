import type { Demo } from '../../demo'

const lines = (...texts: string[]) => texts.map((text) => `<p>${text}</p>`).join('')
const checks = (...rows: [done: boolean, text: string][]) =>
  `<ul data-list="check">${rows.map(([done, text]) => `<li data-checked="${done}"><p>${text}</p></li>`).join('')}</ul>`

export async function demo({ call, days }: Demo) {
  const type = (name: string, remark: string) => call('updateMemoType', { name, remark })
  const [home, work, reading] = [await type('家里', '#E3AE4C'), await type('工作', '#7F9BE3'), await type('读书', '#B8A8C4')]
  const memo = (ago: number, title: string, typeId: number, content: string) => call('updateMemo', { title, typeId, content }, ago)

  for (let ago = days; ago > 30; ago--) await memo(ago, '今天要记得', home, lines('下班顺路取快递，再买一把青菜。'))
  await memo(26, '阳台的花', home, lines('茉莉每三天浇一次水，绿萝一周一次。', '薄荷怕晒，中午要移到里面。'))
  await memo(
    19,
    '《山居笔记》摘抄',
    reading,
    `${lines('“人这一辈子，总要有一段时间是慢下来的。”')}<p style="text-align: right"><span style="font-size: 14px; color: #888888">第三章</span></p>`,
  )
  await memo(
    12,
    '周会要点',
    work,
    `<p><strong><span style="font-size: 18px">下个月</span></strong></p><ol><li><p>新首页先给十个人试用</p></li><li><p>周三前把<span style="background-color: yellow">预算表</span>发给小林</p></li><li><p>季度总结由我来写</p></li></ol>`,
  )
  await memo(5, '给妈妈的生日礼物', 0, lines('她提过想要一条薄一点的围巾，浅灰或者豆绿。', '蛋糕订小一号的，她说吃不完。'))
  await memo(2, '', home, lines('物业电话换了，新号码贴在冰箱上。'))
  await memo(
    0,
    '周末采购',
    home,
    checks([true, '牛奶两盒'], [true, '鸡蛋'], [false, '番茄、黄瓜'], [false, '洗衣液']) + lines('超市八点以后打折。'),
  )
}
