import { about } from '../../model/system'
import { sharedKind } from '../ownedKind'

export default sharedKind(about)
