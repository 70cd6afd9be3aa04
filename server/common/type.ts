import { type } from '../../model/type'
import { ownedKind } from '../ownedKind'
import { iconUrlOf } from './iconCatalogue'

export default ownedKind(type, {
  sorted: true,
  hidden: true,
  filters: { category: true },
  indexes: [['category']],
  // A class of the time log keeps its picture as an id of the catalogue.
  view: (rows) => rows.map((row) => (row.category === 'time' ? { ...row, iconUrl: iconUrlOf(Number(row.icon)) } : row)),
})
