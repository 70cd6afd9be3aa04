import { memoVersion } from '../../model/memo'
import { ownedKind } from '../ownedKind'

export default ownedKind(memoVersion, { indexes: [['memoId']] })
