import { randomBytes } from 'node:crypto'
import type { Demo } from '../../demo'

export async function demo({ call, days }: Demo) {
  const add = (name: string, account: string, type: number, remark: string, ago: number) =>
    call('addAccount', { name, account, type, remark, password: randomBytes(9).toString('base64url') }, ago)
  const work = await call('updateTypeCommon', { name: '工作', category: 'account' })
  const home = await call('updateTypeCommon', { name: '生活', category: 'account' })
  for (let ago = days; ago > 30; ago -= 14) await add(`论坛 ${ago}`, `ming${ago}`, 0, '', ago)
  const id = await add('公司邮箱', 'ming@example.com', work, '每 90 天更换一次', 28)
  await add('家里的路由器', 'admin', home, '', 12)
  await call('addAccount', { name: '城市图书馆', account: 'A20260314', type: home, remark: '用验证码登录' }, 3)
  await call('editAccount', { id, isTop: 1 })
  await call('deleteAccount', { id: await add('旧博客', 'ming', 0, '', 1) })
  await call('listAccount', { type: home })
}
