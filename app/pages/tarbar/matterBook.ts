import type { Matter } from '@model/books/tarbar/matter'
import { clock } from '@/shell/clock'
import type { TextBook } from '@/use/writing'
import { $api, withoutReminders } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { changeMatter } from './useMatters'

/** A matter's words are saved when its page closes. */
export const matterBook: TextBook<Pick<Matter, 'title' | 'remark'>> = {
  kind: 'matter',
  fields: ['title', 'remark'],
  isBlank: ({ title }) => !title.trim(),
  read: (id) => $api.detailMatter({ id }),
  async send({ id, base: _, ...words }) {
    if (!id) return withoutReminders.updateMatter({ ...words, startTime: `${clock.today()} ` })
    const reply = await matterBook.read(id)
    return isDone(reply) ? changeMatter(reply.data as Matter, words) : { ...reply, data: 0 }
  },
  unsent: '事项未保存，连上网络后会自动保存',
  savesAtEnd: true,
}
