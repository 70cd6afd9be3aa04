import { type } from '../../model/type'
import { ownedKind } from '../ownedKind'

export default ownedKind(type, { sorted: true, hidden: true, filters: { category: true }, indexes: [['category']] })
