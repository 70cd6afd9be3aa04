import { type Checkin, type Goal, type Summary, getAllCycles, summaryShape } from '@model/books/tenday'
import { is } from '@model/shape'
import { computed } from 'vue'
import { areRows, definePhoneStore } from '@/use/definePhoneStore'
import type { Page } from '@/use/useUserPage'

export const useGoals = definePhoneStore<Goal[]>('goals', [], { isSound: areRows })
export const useCheckins = definePhoneStore<Checkin[]>('checkins', [], { isSound: areRows })
export const useSummaries = definePhoneStore<Summary[]>('summaries', [], { isSound: is.list(summaryShape, Infinity) })

/** The cycles of a year, and one page for everything that they and the screen need. */
export function useTenday(year: () => number, ...more: ReturnType<typeof useSummaries>[]) {
  const [goals, checkins] = [useGoals(), useCheckins()]
  const lists = [goals, checkins, ...more]
  const page: Page = {
    state: computed(() => lists.map(({ state }) => state.value).find((state) => state !== 'ready') ?? 'ready'),
    message: goals.message,
    retry: () => lists.map(({ retry }) => retry()),
  }
  return { page, goals, checkins, cycles: computed(() => getAllCycles(year(), goals.data.value, checkins.data.value)) }
}
