import type { Book } from '../../book'
import userView from './userView'

export default {
  kinds: [userView],
  async demo({ call, day }) {
    await call('listUserView', { type: 3, time: day(0) })
  },
} satisfies Book
