import { clothesRecord } from '../../../model/books/wardrobe'
import { ownedKind } from '../../ownedKind'
import { inMonth } from '../../period'
import { sql } from '../../store'

export default ownedKind(clothesRecord, {
  order: sql`"time"`,
  unique: ['time'],
  filters: { queryTime: inMonth('time') },
  handlers: {
    /** With an id, the pictures of the day are replaced. Without one, they are added to the day. */
    appUpdate(call, kind) {
      const { time, imgs } = clothesRecord.fields
      const added = imgs.read(call.input.imgs)
      if (call.id) return kind.change(call, call.id, 'imgs' in call.input ? { imgs: added, revision: call.input.revision } : {})
      const day = time.read(call.input.time)
      const standing = kind.find(call, sql`"time" = ${day}`)
      return kind.save(call, { time: day, imgs: [standing?.imgs, added].filter(Boolean).join(',') })
    },
  },
})
