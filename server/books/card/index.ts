import type { Book } from '../../book'
import { demo } from './demo'
import memberAccount from './memberAccount'
import memberAccountLog from './memberAccountLog'
import memberCard from './memberCard'
import memberCardLog from './memberCardLog'
import memberType, { systemTypes } from './memberType'
import { fillCardEnds, fillPayments } from './migrations'

export default {
  kinds: [memberCard, memberCardLog, memberType, memberAccount, memberAccountLog],
  seed: ({ store }) => memberType.seed(store, systemTypes),
  migrations: { 'card.ends': fillCardEnds, 'card.payments': fillPayments },
  demo,
  manual: `<p>“实物”记店里办的次数卡、储值卡和期限卡，“虚拟”记按月、按年付费的订阅。</p>
<ol><li>点右下角的加号添加卡片或订阅。</li><li>点卡片上的加号记一笔消费或充值，剩余次数、余额和到期时间会跟着变；修改或删除记录时也一样。</li><li>添加订阅时的第一笔付款也在订阅详情的记录里。在那里点加号记续费，结束时间随之顺延；累计金额是这些记录的总和。修改订阅不会改动已有的付款。</li></ol>
<p>卡号和订阅的账户密码会加密保存。右上角可以管理分类和订阅类型。</p>`,
} satisfies Book
