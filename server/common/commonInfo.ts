import { commonInfo } from '../../model/system'
import { sharedKind } from '../ownedKind'

export default sharedKind(commonInfo)
