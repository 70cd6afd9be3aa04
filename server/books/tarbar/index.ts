import type { Book } from '../../book'
import matter, { completeByMarks } from './matter'
import { matters } from './matterDemo'
import matterType from './matterType'
import schedule from './schedule'
import { schedules } from './scheduleDemo'
import scheduleLog from './scheduleLog'

export default {
  kinds: [matter, matterType, schedule, scheduleLog],
  migrations: { 'matter.marks': completeByMarks },
  seed: ({ store }) =>
    matterType.seed(store, [
      { id: 1, name: '日常', icon: 'tn-icon-order', background: '#91B496' },
      { id: 2, name: '工作', icon: 'tn-icon-suitcase', background: '#7AB7EE' },
    ]),
  async demo(demo) {
    await matters(demo)
    await schedules(demo)
  },
} satisfies Book
