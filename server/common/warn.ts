import { warn } from '../../model/system'
import { ownedKind } from '../ownedKind'

export default ownedKind(warn, { unique: ['type'] })
