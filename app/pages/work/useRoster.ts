import { ROSTER_SHAPES, type Roster, SAMPLE_ROSTER } from '@model/books/work'
import { computed } from 'vue'
import { modal } from '@/shell/dialogs'
import { definePhoneStores } from '@/use/definePhoneStore'

const useKept = definePhoneStores<Roster>('roster:', (name, value) => !!ROSTER_SHAPES[name]?.(value))

const filled = ({ users = SAMPLE_ROSTER.users, shifts = SAMPLE_ROSTER.shifts, schedules = [] }: Partial<Roster>): Roster => ({
  users,
  shifts,
  schedules,
})

/** `next` gets the stored roster, and returns the lists that change. */
const change = (next: (roster: Roster) => Partial<Roster>) => useKept.change((stored) => ({ ...stored, ...next(filled(stored)) }))

/** The same for a single list. */
export const changeList =
  <N extends keyof Roster>(name: N) =>
  (next: (list: Roster[N]) => Roster[N]) =>
    change((roster) => ({ [name]: next(roster[name]) }))

export function useRoster() {
  const page = useKept()
  return { page, roster: computed(() => filled(page.data.value)), change }
}

export const askToRemove = (text: string) => modal({ title: '确认删除', text, confirm: '删除', danger: true })
