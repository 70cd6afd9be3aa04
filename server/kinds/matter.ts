import { matter } from '../../model/matter'
import { Refusal } from '../../model/refusal'
import { ownedKind } from '../ownedKind'
import { sql } from '../store'
import { forgetMarks } from './dayView'

export default ownedKind(matter, {
  // The board turns the list round, so that the newest stands on top.
  order: sql`"id"`,
  check: ({ title }) => {
    if (!title.trim()) throw new Refusal('请输入事项标题')
  },
  removed: (id, call) => forgetMarks(call, 'matter', id),
})
