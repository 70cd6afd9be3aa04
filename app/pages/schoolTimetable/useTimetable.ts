import {
  type Course,
  type CourseTable,
  type Schedule,
  type SectionDraft,
  clashOf,
  coursesKey,
  isComplete,
  isSoundPart,
  schedulesOf,
  sectionsOf,
  usedSections,
  withSections,
} from '@model/books/schoolTimetable'
import { mergeValues } from '@model/merge'
import { newId } from '@model/newId'
import { computed, ref, watch } from 'vue'
import { clock } from '@/shell/clock'
import { modal } from '@/shell/dialogs'
import { toast, toastDone } from '@/shell/notice'
import { keptTogether } from '@/use/keptOnPhone'

const useCourseTable = keptTogether<CourseTable>('courseTable_', isSoundPart)

export type ScheduleForm = Pick<Schedule, 'name' | 'startWeek'>

/** The timetables on this phone, the one that is shown, and the changes to them. Each change answers whether it is stored. */
export function useTimetable() {
  const page = useCourseTable()
  const table = page.data
  const chosenId = ref<string>()
  const schedules = computed(() => schedulesOf(table.value, clock.now()))
  const currentSchedule = computed(() => schedules.value.find(({ id }) => id === chosenId.value) ?? schedules.value[0]!)
  const courses = computed(() => table.value[coursesKey(currentSchedule.value.id)] ?? [])

  const withSchedule = (stored: CourseTable) => ({ ...stored, schedules: schedulesOf(stored, clock.now()) })
  watch(
    () => page.state.value === 'ready' && !table.value.schedules?.length,
    (isFirstUse) => isFirstUse && page.change(withSchedule),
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
  /** Another tab may have changed the course since the form was filled from what it `was`. */
  function saveCourse(course: Course, was: Course) {
    const other = clashOf(course, courses.value)
    if (other) {
      toast(`该时段已有课程「${other.name}」`)
      return Promise.resolve(false)
    }
    return course.id
      ? change(
          withCourses((list) => list.map((other) => (other.id === course.id ? mergeValues(was, course, other) : other))),
          '课程已更新',
        )
      : change(
          withCourses((list) => [...list, { ...course, id: newId(list, clock.now()) }]),
          '课程已添加',
        )
  }
  const deleteCourse = ({ id }: Course) =>
    remove(
      '确定要删除这门课程吗？',
      withCourses((list) => list.filter((course) => course.id !== id)),
      '课程已删除',
    )

  const saveSchedule = (form: ScheduleForm, id?: string) =>
    change(
      (stored) => {
        const changed = { ...form, createdAt: clock.now().toISOString() }
        const edited = (old: Schedule) => ({ ...old, ...(form.startWeek === old.startWeek ? form : changed) })
        if (id) return { ...stored, schedules: stored.schedules.map((other) => (other.id === id ? edited(other) : other)) }
        chosenId.value = newId(stored.schedules, clock.now())
        return { ...stored, schedules: [...stored.schedules, { id: chosenId.value, ...changed }] }
      },
      id ? '课表已更新' : '课表已创建',
    )
  const deleteSchedule = ({ id }: Schedule) =>
    remove(
      '确定要删除这个课表吗？所有课程数据也会被删除。',
      (stored) => ({ ...stored, schedules: stored.schedules.filter((other) => other.id !== id), [coursesKey(id)]: undefined }),
      '课表已删除',
    )

  /** What is typed in the section settings. It outlasts their sheet, and the grid's rows show its times at once. */
  const draft = ref<SectionDraft[]>([])
  const stored = computed(() => sectionsOf(table.value))
  const resetDraft = () => (draft.value = stored.value.map((section) => ({ ...section })))
  watch(() => JSON.stringify(stored.value), resetDraft, { immediate: true })
  const sections = computed(() => draft.value.slice(0, stored.value.length))
  const used = computed(() => usedSections(table.value))

  async function saveTimeSegments() {
    const complaint = draft.value.some((section, place) => used.value.has(place) && !isComplete(section))
      ? '该课节有课程，不能删除'
      : !withSections(table.value, draft.value).times?.length && '请至少保留一个课节'
    if (complaint) toast(complaint)
    const isStored = !complaint && (await change((stored) => withSections(stored, draft.value), '课节设置已保存'))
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
    used,
    saveCourse,
    deleteCourse,
    saveSchedule,
    deleteSchedule,
    saveTimeSegments,
  }
}
