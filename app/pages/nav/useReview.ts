import type { Member } from '@model/books/weight'
import { isSwitchedOn } from '@model/tiles'
import { type Period, periodAround } from '@model/period'
import { computed, shallowReactive, watch } from 'vue'
import { usePeriod } from '@/use/usePeriod'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { REVIEWS, type Review, type Section } from './reviewSections'

/** A section as it stands now. */
export interface Card {
  section: Section
  /** Missing when it couldn't be had. */
  summary?: unknown
  hasRecords: boolean
  /** Behind the title. */
  note?: string
  /** Still of the period before. */
  isOld: boolean
}

/** The Review tab's period and its sections. Each section has a request of its own, so that one that fails leaves the others standing. */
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

  /** What came last for each section, and the first day of its period. */
  const answers = shallowReactive(new Map<Section, { from: string; summary?: unknown; member?: Member }>())
  const newest = new Map<Section, object>()
  let member: Member | undefined

  const sectionsOn = ({ sections }: Review) => sections.filter(({ book }) => !book || page.data.value?.books.includes(book))

  function load(sections = sectionsOn(REVIEWS[tab.value]!)) {
    if (!page.data.value) return
    const { day, from } = period.value
    const question = { userId: page.data.value.userId, reviewTime: day, member }
    sections.forEach(async (section) => {
      newest.set(section, question)
      const reply = await section.load(question)
      if (newest.get(section) !== question) return
      // A failure leaves this period's figures standing, but never another's under this one's name.
      if (isDone(reply)) answers.set(section, { from, summary: reply.data, member: question.member })
      else if (answers.get(section)?.from !== from) answers.set(section, { from })
    })
  }

  watch(period, () => load())
  watch(page.data, (now, before) => {
    if (now?.userId !== before?.userId) {
      answers.clear()
      newest.clear()
      member = undefined
    }
    if (now?.members) member = now.members.find(({ checked }) => checked) ?? now.members.find(({ id }) => id === member?.id)
    load()
  })

  /** One of the two pages, around the day that both share. */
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
      /** Every section has had an answer, if only for the period before. */
      isAnswered,
      isSettled: isAnswered && !cards.some(({ isOld }) => isOld),
      hasRecords: cards.some(({ hasRecords }) => hasRecords),
    }
  }

  return { page, period, tab, load, pages: computed(() => REVIEWS.map(pageOf)) }
}
