import { FACES } from '../../../model/books/bankCard'
import type { Demo } from '../../demo'

const CARDS = [
  ['6200 0000 1234 5678 901', '城市商业银行', '滨江支行', '储蓄卡', 7],
  ['6200 0000 8765 4321', '江南银行', '文三路支行', '信用卡', 5],
  ['6200 0000 2468 1357 802', '农村信用社', '', '社保卡', 31],
] as const

export async function demo({ call }: Demo) {
  for (const [cardNumber, bankName, branch, cardType, face] of CARDS)
    await call('updateBank', { cardNumber, bankName, branch, cardType, cardHolder: '小明', background: FACES[face]!.background })
  await call('deleteBank', { id: await call('updateBank', { cardNumber: '6200 0000', bankName: '已注销' }) })
  await call('updateBank', { id: (await call('listBank', {})).at(-1)!.id, isTop: 1 })
}
