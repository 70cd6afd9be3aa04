import { type Ref, computed, watch } from 'vue'
import { clock } from '@/shell/clock'
import { toast } from '@/shell/notice'
import type { User } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import { useScreen } from './useScreen'
import { useUserPage } from './useUserPage'

/**
 * A screen that shows one period at a time, such as a day, a month or a year, or anything else that the user chooses there (a
 * shallow ref, replaced as a whole). Another `period` is loaded at once. Until it arrives, `isOld` is set and the screen still
 * shows `shown`. If loading fails, `period` is set back to `shown`, unless the screen is covered: it then loads again when it is
 * shown.
 */
export function usePeriodPage<T, P = string>(period: Ref<P>, load: (user: User, period: P) => Promise<Envelope<T>>, ms?: number) {
  const { isOnTop } = useScreen()
  const page = useUserPage(async (user) => {
    const asked = period.value
    const reply = await load(user, asked)
    if (!isDone(reply) && isOnTop() && period.value === asked && shown.value !== asked) {
      toast('加载失败')
      // What was loaded yesterday isn't the current period any more.
      if (page.data.value?.day === clock.today()) period.value = shown.value
    }
    return { ...reply, data: { period: asked, day: clock.today(), data: reply.data } }
  }, ms)
  const shown: Readonly<Ref<P>> = computed(() => page.data.value?.period ?? period.value)

  // The loader above already shows a failure.
  watch(period, () => page.refresh(''))

  return { ...page, data: computed(() => page.data.value?.data), shown, isOld: computed(() => shown.value !== period.value) }
}
