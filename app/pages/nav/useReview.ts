import type { Member } from '@model/books/weight'
import { isSwitchedOn } from '@model/tiles'
import { type Period, periodAround } from '@model/period'
import { computed, shallowReactive, watch } from 'vue'
import { useLoad } from '@/use/useLoad'
import { usePeriod } from '@/use/usePeriod'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { REVIEWS, type Review, type Section } from './reviewSections'

/** A section with its current content. */
export interface Card {
  section: Section
  /** Undefined if loading has failed. */
  summary?: unknown
  hasRecords: boolean
  /** Shown after the title. */
  note?: string
  /** Whether this still belongs to the previous period. */
  isOld: boolean
}

/** The period of the Review tab and its sections. Each section has its own request, so that the others are still shown if one fails. */
export function useReview() {
  const period = usePeriod(1)
  const tab = computed({
    get: () => period.value.queryType - 1,
    set: (tab) => (period.value = periodAround(REVIEWS[tab]!.queryType, period.value.day)),
  })

  const page = useUserPage(async ({ id: userId }) => {
    const [features, members] = await Promise.all([$api.listFeatureNew({ userId }), $api.listHeight({ userId })])
    const books = isDone(features) ? features.data.filter(isSwitchedOn).map(({ name }) => name) : []
    return { ...features, data: { userId: Number(userId), books, members: isDone(members) ? members.data : undefined } }
  })

  /** The last reply for each section, and the first day of its period. */
  const answers = shallowReactive(new Map<Section, { from: string; summary?: unknown; member?: Member }>())
  const newest = new Map<Section, object>()
  let member: Member | undefined

  const sectionsOn = ({ sections }: Review) => sections.filter(({ book }) => !book || page.data.value?.books.includes(book))

  const { begin } = useLoad(() => load())
  async function load() {
    if (!page.data.value) return
    const { day, from } = period.value
    const question = { userId: page.data.value.userId, reviewTime: day, member }
    const arrived = begin()
    const loading = sectionsOn(REVIEWS[tab.value]!).map(async (section) => {
      newest.set(section, question)
      const reply = await section.load(question)
      if (newest.get(section) !== question) return false
      // If loading fails, the figures stay if they belong to this period. Those of another period are removed.
      if (isDone(reply)) answers.set(section, { from, summary: reply.data, member: question.member })
      else if (answers.get(section)?.from !== from) answers.set(section, { from })
      return isDone(reply)
    })
    if ((await Promise.all(loading)).every(Boolean)) arrived()
  }

  watch(period, load)
  watch(page.data, (now, before) => {
    if (now?.userId !== before?.userId) {
      answers.clear()
      newest.clear()
      member = undefined
    }
    if (now?.members) member = now.members.find(({ checked }) => checked) ?? now.members.find(({ id }) => id === member?.id)
    void load()
  })

  /** One of the two pages, for the day that both share. */
  function pageOf(review: Review) {
    const shown: Period = periodAround(review.queryType, period.value.day)
    const sections = sectionsOn(review)
    const cards = sections.flatMap((section): Card[] => {
      const answer = answers.get(section)
      if (!answer) return []
      const { from, summary } = answer
      const hasRecords = summary !== undefined && section.hasRecords(summary)
      return [
        { section, summary, hasRecords, note: hasRecords ? section.note?.(summary, answer.member) : undefined, isOld: from !== shown.from },
      ]
    })
    const isAnswered = !!page.data.value && cards.length === sections.length
    return {
      review,
      period: shown,
      cards,
      /** Whether every section has had a reply, even if only for the previous period. */
      isAnswered,
      isSettled: isAnswered && !cards.some(({ isOld }) => isOld),
      hasRecords: cards.some(({ hasRecords }) => hasRecords),
    }
  }

  return { page, period, tab, load, pages: computed(() => REVIEWS.map(pageOf)) }
}
