import type { Demo } from '../../demo'

const SURNAMES = '陈曾邓方高何黄解李林刘单孙王吴杨张赵周'
const GIVEN = ['晓雨', '志明', '思远', '安然', '一帆', '嘉怡', '子墨']

export async function demo({ call, days }: Demo) {
  const contacts = Array.from({ length: Math.min(days, 2000) }, (_, i) => ({
    name: SURNAMES[i % SURNAMES.length]! + GIVEN[i % GIVEN.length],
    phone: String(13_800_130_000 + i * 7),
  }))
  await call('batchAddCard', contacts)
  const id = await call('updateCard', { name: '妈妈', phone: '13800138000;010-55550123', address: '幸福路 8 号' })
  await call('updateCard', { id, isTop: 1 })
  const old = await call('updateCard', { name: '旧号码', phone: '13800138001' })
  await call('batchDeleteCard', { ids: [old, id - 1] })
}
