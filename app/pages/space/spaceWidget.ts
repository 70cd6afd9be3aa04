import { type Goods, spaceSnapshot } from '@model/books/space'
import { clock } from '@/shell/clock'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

interface Input {
  user: WidgetUser | undefined
  items: Goods[]
}

export const spaceWidget = widgetFeed('SpaceWidget', 'syncSpaceData', ({ items }: Input) => spaceSnapshot(items, clock.today()), {
  userOf: ({ user }) => user,
})
