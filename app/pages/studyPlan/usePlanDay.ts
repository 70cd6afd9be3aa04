import { type DueTask, daysLeft } from '@model/books/studyPlan'
import { asItStands } from '@model/versions'
import { computed } from 'vue'
import { router } from '@/shell/router'
import { recordActions } from '@/use/recordActions'
import { usePeriodPage } from '@/use/usePeriodPage'
import { useScreen } from '@/use/useScreen'
import { useChosenDay } from '@/use/useToday'
import { $api } from '@/utils/api'

/** The plan that the screen was opened with, on a day that the user chooses, and the actions for the tasks of that day. */
export function usePlanDay() {
  const { query, handed } = useScreen()
  const planId = Number(query.planId ?? query.id) || 0
  const day = useChosenDay()
  const page = usePeriodPage(day, (user, queryTime) => $api.listPlanLogDetail({ userId: user.id, planId, queryTime }))
  const { data, shown } = page

  /** A new task that happens once is due on the day that is shown, or on the first day of the plan if that is later. */
  function edit(task?: DueTask) {
    const plan = data.value?.plan
    const nowDate = plan && [plan.startTime, day.value].sort()[1]
    return router.open('/pages/studyPlan/addStudyPlanDetail', { planId, nowDate, item: task && asItStands(task) })
  }
  const showActions = (task: DueTask, { withEntries }: { withEntries?: boolean } = {}) =>
    recordActions(
      {
        entries: withEntries && {
          text: '计时记录',
          glyph: 'timer',
          run: () => router.open('/pages/studyPlan/timeList', { planDetailId: task.id, nowDate: shown.value }),
        },
        edit: { text: '编辑任务', run: () => edit(task) },
        remove: {
          text: '删除任务',
          ask: { title: '确认删除', text: `「${task.name}」的学习时长也会一起删除，无法恢复。`, confirm: '删除' },
          run: () => $api.deletePlanDetail({}, task.id),
        },
      },
      { title: '任务操作', text: task.name, changed: page.reload },
    )

  return {
    planId,
    day,
    page,
    title: computed(() => data.value?.plan.name ?? String(handed?.name ?? '学习计划')),
    tasks: computed(() => data.value?.planDetails ?? []),
    daysText: computed(() => (data.value ? `${daysLeft(data.value)}/${data.value.total}天` : '')),
    edit,
    showActions,
  }
}
