import { type Matter, matter } from '@model/books/tarbar/matter'
import { clock } from '@/shell/clock'
import type { SelfSaving } from '@/use/selfSaving'
import { withoutReminders } from '@/utils/api'
import { changeMatter } from './useMatters'

/** The texts of a matter are saved when its page closes. */
export const matterSaving: SelfSaving<Pick<Matter, 'title' | 'remark'>> = {
  kind: matter,
  neverEmpty: 'title',
  // The reminders contain the title.
  send: (words, before) =>
    before ? changeMatter({ ...(before as Matter) }, words) : withoutReminders.updateMatter({ ...words, startTime: `${clock.today()} ` }),
  unsent: '事项未保存，连上网络后会自动保存',
}
