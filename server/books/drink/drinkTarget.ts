import { drinkTarget } from '../../../model/books/drink'
import { ownedKind } from '../../ownedKind'

export default ownedKind(drinkTarget, { unique: [], ends: { appList: (call, kind) => ({ target: kind.find(call) }) } })
