import { drinkTarget } from '../../../model/books/drink'
import { ownedKind } from '../../ownedKind'

export default ownedKind(drinkTarget, { unique: [], handlers: { appList: (call, kind) => ({ target: kind.find(call) }) } })
