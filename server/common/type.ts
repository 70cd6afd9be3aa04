import { type } from '../../model/type'
import { ownedKind } from '../ownedKind'
import { iconUrlOf } from './iconCatalogue'

export default ownedKind(type, {
  sorted: true,
  hidden: true,
  indexes: [['category']],
  // Records still ask for the name of a deleted category.
  handlers: { appDetail: async (call, kind) => (await kind.answer(call, [kind.read(call, call.id)]))[0]! },
  // The categories of the time log store the id of a picture in the catalogue.
  view: (rows) => rows.map((row) => (row.category === 'time' ? { ...row, iconUrl: iconUrlOf(Number(row.icon)) } : row)),
})
