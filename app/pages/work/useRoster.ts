import { ROSTER_SHAPES, type Roster, SAMPLE_ROSTER } from '@model/books/work'
import { computed } from 'vue'
import { modal } from '@/shell/dialogs'
import { keptTogether } from '@/use/keptOnPhone'

const useKept = keptTogether<Roster>('roster:', (name, value) => !!ROSTER_SHAPES[name]?.(value))

const filled = ({ users = SAMPLE_ROSTER.users, shifts = SAMPLE_ROSTER.shifts, schedules = [] }: Partial<Roster>): Roster => ({
  users,
  shifts,
  schedules,
})

export function useRoster() {
  const page = useKept()
  return {
    page,
    roster: computed(() => filled(page.data.value)),
    /** `next` gets the roster as it is stored now, and answers the lists that change. */
    change: (next: (roster: Roster) => Partial<Roster>) => page.change((stored) => ({ ...stored, ...next(filled(stored)) })),
  }
}

export const askToRemove = (text: string) => modal({ title: '确认删除', text, confirm: '删除', danger: true })
