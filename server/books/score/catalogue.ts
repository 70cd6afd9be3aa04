import { idsIn, points, pointsGoods } from '../../../model/books/score'
import type { Kinds } from '../../../model/kinds'
import { Refusal } from '../../../model/refusal'
import type { Call, Reading } from '../../call'
import { iconUrlOf } from '../../common/iconCatalogue'
import { type Kind, ownedKind } from '../../ownedKind'
import { accessTo } from './access'

/* Tasks and prizes. A deleted one is only hidden, so that marks and exchanges still have its name. */

type List = 'pointsId' | 'goodsId'

const dropFrom = (list: List) => (id: number, call: Call) => {
  const activities = call.house.kind('pointsEvents')
  for (const activity of activities.rows(call)) {
    const ids = idsIn(activity[list])
    if (ids.includes(id)) activities.change(call, activity.id, { [list]: ids.filter((other) => other !== id).join() })
  }
}

/** The owner's catalogue, with a mark for what the activity uses. Members only get what is used. */
async function checkedBy<R extends { id: number }>(call: Reading, kind: Kind<R>, list: List) {
  const access = accessTo(call, call.input.eventsId)
  if (!access) return []
  const chosen = new Set(idsIn(access.activity[list]))
  const rows = (await kind.rows(access.asOwner)).map((row) => ({ ...row, checked: Number(chosen.has(row.id)) }))
  const isOwner = access.activity.userId === call.user
  return isOwner ? rows : rows.filter(({ checked }) => checked)
}

export const withIcon = <T extends Pick<Kinds['points'], 'remark'>>(task: T) => ({ ...task, iconUrl: iconUrlOf(task.remark ?? 0) })

export const tasks = ownedKind(points, {
  sorted: true,
  hidden: true,
  view: (rows) => rows.map(withIcon),
  removed: dropFrom('pointsId'),
  handlers: { appByEvents: async (call, kind) => (await checkedBy(call, kind, 'pointsId')).map(withIcon) },
})

export const prizes = ownedKind(pointsGoods, {
  hidden: true,
  check({ name }) {
    if (!name) throw new Refusal('请输入名称')
  },
  removed: dropFrom('goodsId'),
  handlers: { appByEvents: (call, kind) => checkedBy(call, kind, 'goodsId') },
})
