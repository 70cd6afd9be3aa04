import type { Demo } from '../../demo'

export async function matters({ call, day, days }: Demo) {
  const family = await call('updateMatterType', { name: '家庭', icon: 'tn-icon-home', background: '#F19280' })
  const study = await call('updateMatterType', { name: '学习', icon: 'tn-icon-notebook', background: '#AA9ACF' })

  const add = (typeId: number, title: string, values: object = {}) => {
    const { ago = 0, warnTime = '', ...rest } = values as { ago?: number; warnTime?: string }
    const matterRepeat = { type: 0, repeatDays: day(ago) } as const
    return call('updateMatter', { title, typeId, startTime: `${day(ago)} ${warnTime}`, warnTime, matterRepeat, ...rest })
  }
  const done = async (typeId: number, title: string, ago: number, values: object = {}) =>
    call('updateMatter', { id: await add(typeId, title, { ago, ...values }), isComplete: 1, completeTime: `${day(ago)} 18:20:00` })

  await add(1, '交季度总结', { ago: -1, warnTime: '10:00:00', categoryId: 2 })
  await add(1, '给妈妈买生日礼物', { ago: -3, categoryId: family })
  await add(1, '续签租房合同', { ago: -5, endTime: day(-9) })
  await add(2, '晨跑三公里', { warnTime: '07:00:00', matterRepeat: { type: 2, repeatWeeks: '2,4,6' } })
  await add(2, '每天背二十个单词', { matterRepeat: { type: 1, repeatDays: day(0) }, categoryId: study })
  await add(2, '约牙医洗牙', { ago: -12, categoryId: family })
  await add(3, '取快递', { categoryId: family })
  await add(3, '交水电费', { matterRepeat: { type: 3, repeatMonths: '5' }, warnTime: '20:00:00' })
  await add(4, '整理手机相册')

  for (let ago = days; ago > 30; ago--) await done(1 + (ago % 4), ['买菜', '回邮件', '倒垃圾'][ago % 3]!, ago)
  await done(1, '提交报销单', 2, { categoryId: 2 })
  await done(1, '修好漏水的水龙头', 6, { categoryId: family })
  await done(2, '读完《小岛来信》', 4, { categoryId: study })
  await done(2, '体检', 15)
  await done(3, '还图书馆的书', 9, { categoryId: study })
  await done(4, '清理衣柜', 11, { categoryId: family })
}
