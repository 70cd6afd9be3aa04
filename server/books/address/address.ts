import { address } from '../../../model/books/address'
import { ownedKind } from '../../ownedKind'
import { inputOfWriting } from '../../common/writing'
import { sql } from '../../store'

export default ownedKind(address, {
  order: sql`"isTop" DESC, "id" DESC`,
  ends: {
    appUpdate: (call, kind) => kind.save(call, inputOfWriting(call, 'address')),
    appTiles: ({ house: { settings } }) =>
      settings.mapTileUrl ? { url: settings.mapTileUrl, shifted: settings.mapTilesShifted, credit: settings.mapCredit } : null,
  },
})
