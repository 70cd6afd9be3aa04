import { memoVersion } from '../../../model/books/memo'
import { ownedKind } from '../../ownedKind'

export default ownedKind(memoVersion, { indexes: [['memoId']] })
