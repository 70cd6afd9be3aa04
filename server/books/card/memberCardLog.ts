import { CONSUMPTION, COUNT, type CardLog, RECHARGE, STORED, TERM, memberCardLog } from '../../../model/books/card'
import { addUp } from '../../../model/money'
import { Refusal } from '../../../model/refusal'
import { type Call, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { sql } from '../../store'

const SPENT = '这笔充值已经用掉，请先删除相应的消费，或修改卡片'

type Change = Pick<CardLog, 'timesChange' | 'amountChange'>

/** Undoes the effect of one record on the card, and applies that of another one. */
function balance(call: Call, cardId: number, undone?: Change, made?: Change) {
  const cards = call.house.kind('memberCard')
  const card = cards.own(call, cardId)
  const [timesBefore, timesNow] = [undone?.timesChange ?? 0, made?.timesChange ?? 0]
  const [times, added] = [timesNow - timesBefore, Math.max(timesNow, 0) - Math.max(timesBefore, 0)]
  const amount = addUp([made?.amountChange ?? 0, -(undone?.amountChange ?? 0)])
  const residueTimes = (card.residueTimes ?? 0) + times
  const residueAmount = addUp([card.residueAmount ?? 0, amount])
  if (times < 0 && residueTimes < 0) throw new Refusal(timesNow < 0 ? '剩余次数不足' : SPENT)
  if (amount < 0 && residueAmount < 0) throw new Refusal((made?.amountChange ?? 0) < 0 ? '余额不足' : SPENT)
  cards.change(call, cardId, {
    ...(times && { residueTimes }),
    ...(added && { totalTimes: (card.totalTimes ?? 0) + added }),
    ...(amount && { residueAmount }),
  })
  cards.touch(call, cardId)
}

const saveAs = (type: CardLog['type']) => (call: Call, logs: Kind<CardLog>) => {
  const before = readId(call.input.id) ? logs.own(call, readId(call.input.id)) : undefined
  const { id, cardId, num, price, expireDate } = logs.own(
    call,
    logs.save(call, { ...call.input, type, ...(before && { cardId: before.cardId }) }),
  )
  const { category, startDate } = call.house.kind('memberCard').own(call, cardId)
  if (category === COUNT && !num) throw new Refusal('请输入次数')
  if ((category === STORED || type === RECHARGE) && !price) throw new Refusal(type === RECHARGE ? '请输入充值金额' : '请输入消费金额')
  if (category === TERM && expireDate && expireDate !== before?.expireDate && expireDate <= startDate)
    throw new Refusal('到期时间需晚于开始时间')

  const sign = type === RECHARGE ? 1 : -1
  const made = { timesChange: category === COUNT ? sign * num! : 0, amountChange: category === STORED ? sign * price! : 0 }
  logs.change(call, id, made)
  balance(call, cardId, before, made)
  return id
}

export default ownedKind(memberCardLog, {
  order: sql`"time" DESC, "id" DESC`,
  handlers: {
    appUpdate: saveAs(CONSUMPTION),
    appRecharge: saveAs(RECHARGE),
    appDelete(call, logs) {
      const log = logs.own(call, call.id)
      logs.remove(call, log.id)
      balance(call, log.cardId, log)
      return log.id
    },
  },
})
