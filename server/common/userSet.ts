import { userSet } from '../../model/system'
import { ownedKind } from '../ownedKind'

export default ownedKind(userSet, { unique: [] })
