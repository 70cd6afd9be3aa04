import { bankAssets } from '../../model/bankAssets'
import { ownedKind } from '../ownedKind'

export default ownedKind(bankAssets, { sorted: true })
