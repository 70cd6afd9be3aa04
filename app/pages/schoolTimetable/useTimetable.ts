import {
  type Course,
  type CourseTable,
  type Schedule,
  type SectionDraft,
  coursesKey,
  hasSchedules,
  isComplete,
  isSoundPart,
  schedulesOf,
  sectionsOf,
  usedSections,
  withSections,
} from '@model/books/schoolTimetable'
import { computed, ref, watch } from 'vue'
import { clock } from '@/shell/clock'
import { modal } from '@/shell/dialogs'
import { toast, toastDone } from '@/shell/notice'
import { definePhoneStores } from '@/use/definePhoneStore'
import { copyOf } from '@/use/edit/merge'
import { useDraft } from '@/use/useDraft'
import { useScreen } from '@/use/useScreen'

const useCourseTable = definePhoneStores<CourseTable>('courseTable_', isSoundPart)

/**
 * The timetables on this phone, the one that is shown, and the functions that change them. Each of these returns whether the
 * change was stored.
 */
export function useTimetable() {
  const page = useCourseTable()
  const table = page.data
  const shown = useScreen().note<string>('shown')
  const chosenId = ref(shown.read())
  watch(chosenId, (id) => shown.write(id!))
  const schedules = computed(() => schedulesOf(table.value, clock.today()))
  const currentSchedule = computed(() => schedules.value.find(({ id }) => id === chosenId.value) ?? schedules.value[0]!)
  const courses = computed(() => table.value[coursesKey(currentSchedule.value.id)] ?? [])

  const withSchedule = (stored: CourseTable) => ({ ...stored, schedules: schedulesOf(stored, clock.today()) })
  watch(
    () => page.state.value === 'ready' && !hasSchedules(table.value),
    (isIncomplete) => isIncomplete && page.change(withSchedule),
    { immediate: true },
  )

  async function change(
    next: (stored: ReturnType<typeof withSchedule>) => CourseTable,
    done: string,
    tell: (text: string) => void = toastDone,
  ) {
    const isStored = await page.change((stored) => withSchedule(next(withSchedule(stored))))
    if (isStored) tell(done)
    return isStored
  }
  const remove = async (text: string, next: Parameters<typeof change>[0], done: string) =>
    (await modal({ title: '确认删除', text, danger: true })) && change(next, done, toast)

  const withCourses = (next: (courses: Course[]) => Course[]) => (stored: CourseTable) => {
    const key = coursesKey(currentSchedule.value.id)
    return { ...stored, [key]: next(stored[key] ?? []) }
  }
  const changeCourses = (next: (courses: Course[]) => Course[]) =>
    page.change((stored) => withSchedule(withCourses(next)(withSchedule(stored))))
  const deleteCourse = ({ id }: Course) =>
    remove(
      '确定要删除这门课程吗？',
      withCourses((list) => list.filter((course) => course.id !== id)),
      '课程已删除',
    )

  const changeSchedules = (next: (schedules: Schedule[]) => Schedule[]) =>
    page.change((stored) => ({ ...stored, schedules: next(withSchedule(stored).schedules) }))
  const deleteSchedule = ({ id }: Schedule) =>
    remove(
      '确定要删除这个课表吗？所有课程数据也会被删除。',
      (stored) => ({ ...stored, schedules: stored.schedules.filter((other) => other.id !== id), [coursesKey(id)]: undefined }),
      '课表已删除',
    )

  /** What is typed in the settings of the sections. It stays when their sheet closes, and the grid shows its times at once. */
  const draft = ref<SectionDraft[]>([])
  const stored = computed(() => sectionsOf(table.value))
  const textOf = (sections: SectionDraft[]) => JSON.stringify(sections)
  const resetDraft = () => (draft.value = stored.value.map((section) => ({ ...section })))
  const isTyped = () => textOf(draft.value) !== textOf(stored.value)
  let isSaving = false
  watch(
    () => textOf(stored.value),
    (_, before) => {
      // The same numbers may now be other sections.
      if (before && !isSaving && textOf(draft.value) !== before) toast('课节刚在另一个窗口改过，请重新填写')
      resetDraft()
    },
    { immediate: true },
  )
  useScreen().asksWhile(isTyped)
  const { change: keepSections, find: findSections } = useDraft<SectionDraft[]>({
    place: () => `sections ${textOf(stored.value)}`,
    isUnsaved: isTyped,
    state: () => copyOf(draft.value),
    restore: (typed) => (draft.value = typed),
  })
  watch(draft, keepSections, { deep: true })
  const sections = computed(() => draft.value.slice(0, stored.value.length))
  const used = computed(() => usedSections(table.value))

  async function saveTimeSegments() {
    const complaint = draft.value.some((section, place) => used.value.has(place) && !isComplete(section))
      ? '该课节有课程，不能删除'
      : !withSections(table.value, draft.value).times?.length && '请至少保留一个课节'
    if (complaint) toast(complaint)
    isSaving = true
    const isStored = !complaint && (await change((stored) => withSections(stored, draft.value), '课节设置已保存'))
    isSaving = false
    if (isStored) resetDraft()
    return isStored
  }

  return {
    page,
    schedules,
    chosenId,
    currentSchedule,
    courses,
    sections,
    draft,
    findSections,
    used,
    changeCourses,
    deleteCourse,
    changeSchedules,
    deleteSchedule,
    saveTimeSegments,
  }
}
