import type { Book } from '@model/books/read'
import { readSnapshot } from '@model/books/read/count'
import { monthOf } from '@model/day'
import { clock } from '@/shell/clock'
import { router } from '@/shell/router'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { takesSnapshots, widgetFeed } from '@/utils/widgetFeed'

export const openBook = (item: Pick<Book, 'id'>) => router.open('/pages/read/bookDetail', { item })
export const editBook = (item?: object) => router.open('/pages/read/addBook', { item })

/** The `remove` action for `recordActions`. */
export const bookRemoval = ({ id, name }: Book) => ({
  text: '删除书籍',
  about: '删除后不可恢复',
  ask: { title: '确认删除', text: `确定要删除「${name}」吗？删除后不可恢复`, confirm: '删除' },
  run: () => $api.deleteBook({}, id),
})

export const readWidget = widgetFeed('ReadWidget', 'syncReadData', readSnapshot)

export async function syncReadWidget() {
  if (!takesSnapshots()) return
  const queryMonth = monthOf(clock.today())
  const reply = await $api.listBookCount({ queryMonth })
  if (isDone(reply)) readWidget.sync(reply.data, queryMonth)
  else console.warn('[ReadWidget] sync failed:', reply.msg)
}
