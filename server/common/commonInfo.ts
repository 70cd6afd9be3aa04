import { commonInfo } from '../../model/system'
import { namePlace } from '../outside/geocoder'
import { sharedKind } from '../ownedKind'

export default sharedKind(commonInfo, { handlers: { appPlace: namePlace } })
