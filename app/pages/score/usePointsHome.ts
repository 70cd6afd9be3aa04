import { type Balances, type GridRow, NO_ACTIVITY, type Person } from '@model/books/score'
import { mondayOf } from '@model/day'
import { computed, ref, watch } from 'vue'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import type { User } from '@/shell/storage'
import { latestOnly } from '@/use/latestOnly'
import { useLoad } from '@/use/useLoad'
import { useChosenDay } from '@/use/useToday'
import { STALE, useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { type Envelope, isDone, together } from '@/utils/requset'

interface Home {
  /** 0 means that the account has no activity. */
  eventsId: number
  /** The owner of the activity. */
  userId: number
  people: Person[]
}

/**
 * The marks of a week, with the person and day that they belong to. So they can't be shown or changed under another name or in
 * another week.
 */
interface Week {
  personId: number
  day: string
  grid: GridRow[]
  balances: Balances
}

async function loadHome(user: User): Promise<Envelope<Home>> {
  const id = Number(user.id)
  const home = await $api.listEventsAppByCheck({ userId: id })
  if (!isDone(home)) return { ...home, ...(home.msg === NO_ACTIVITY && { code: 200 }), data: { eventsId: 0, userId: id, people: [] } }
  const activity = { eventsId: home.data.id, userId: home.data.userId }
  const people = await $api.listLeftPersonList(activity)
  return { ...people, data: { ...activity, people: people.data } }
}

/** The activity on the home screen, the chosen person, and that person's week around `day`. */
export function usePointsHome(loaded: (week: Week) => void) {
  let switches = 0
  const page = useUserPage(async (user) => {
    const before = switches
    const reply = await loadHome(user)
    // What was asked before a switch would bring back the last person.
    return before === switches ? reply : loadHome(user)
  })
  const { data: home, user } = page
  const personId = ref(0)
  const day = useChosenDay(mondayOf)
  const last = ref<Week>()
  /** Why the chosen week couldn't be loaded. */
  const failure = ref('')

  const whose = computed(() => ({ userId: home.value?.userId, eventsId: home.value?.eventsId ?? 0, personId: personId.value }))
  const isInView = (week?: Week) => week?.personId === personId.value && mondayOf(week.day) === mondayOf(day.value)
  const week = computed(() => (isInView(last.value) ? last.value : undefined))

  const latest = latestOnly()
  let newest: Promise<void> | undefined
  const { begin } = useLoad(() => loadWeek())
  const loadWeek = () => (newest = showWeek())
  async function showWeek(): Promise<void> {
    failure.value = ''
    if (!personId.value) return void (last.value = undefined)
    const asked = { ...whose.value, queryDay: day.value }
    const arrived = begin()
    const reply = await latest(together({ grid: $api.listEventsAppPointsList(asked), balances: $api.eventsAppPointsCount(asked) }))
    // A mark can be changed again once it is shown, and the newest week has all of them.
    if (!reply) return newest
    if (asked.personId !== personId.value) return
    if (isDone(reply)) {
      loaded((last.value = { personId: asked.personId, day: asked.queryDay, ...reply.data }))
      arrived()
    } else if (week.value) toast(STALE)
    else failure.value = reply.msg || '加载失败'
  }
  watch(home, (home) => (personId.value = (home?.people.find(({ checked }) => checked) ?? home?.people[0])?.id ?? 0), { flush: 'sync' })
  watch([home, personId, day], loadWeek)

  async function showPerson(id: number) {
    showLoading('切换中...', true)
    const reply = await $api.appCheckedLeftPerson({ pointsPersonId: id })
    hideLoading()
    if (!isDone(reply)) return toast(reply.msg || '切换失败')
    switches++
    personId.value = id
  }

  const isOwner = computed(() => home.value?.userId === user.value?.id)
  return { page, home, whose, isOwner, day, week, last, failure, loadWeek, showPerson }
}
