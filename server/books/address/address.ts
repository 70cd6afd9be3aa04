import { address } from '../../../model/books/address'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(address, {
  order: sql`"isTop" DESC, "id" DESC`,
  handlers: {
    appTiles: ({ house: { settings } }) =>
      settings.mapTileUrl ? { url: settings.mapTileUrl, shifted: settings.mapTilesShifted, credit: settings.mapCredit } : null,
  },
})
