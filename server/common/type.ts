import { type } from '../../model/type'
import { ownedKind } from '../ownedKind'
import { iconUrlOf } from './iconCatalogue'

export default ownedKind(type, {
  sorted: true,
  hidden: true,
  indexes: [['category']],
  // What was filed under a deleted one asks for its name.
  handlers: { appDetail: async (call, kind) => (await kind.answer(call, [kind.read(call, call.id)]))[0]! },
  // A class of the time log keeps its picture as an id of the catalogue.
  view: (rows) => rows.map((row) => (row.category === 'time' ? { ...row, iconUrl: iconUrlOf(Number(row.icon)) } : row)),
})
