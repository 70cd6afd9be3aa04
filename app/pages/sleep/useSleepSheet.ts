import { type Sleep, secondsSlept, sleep } from '@model/books/sleep/sleep'
import { onMounted, reactive, watch } from 'vue'
import { ask } from '@/shell/dialogs'
import { useForm } from '@/use/useForm'
import { useSave } from '@/use/useSave'
import { useScreen } from '@/use/useScreen'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import SleepSheet from './SleepSheet.vue'

/** With `id` and `time` it changes a record; a new one is listed under the day of its start. */
export type SleepForm = Pick<Sleep, 'startTime' | 'endTime' | 'score' | 'remark'> & Partial<Pick<Sleep, 'id' | 'time'>>

/** The sheet in which a sleep is completed or changed. One that was open at a reload opens again as it was. */
export function useSleepSheet(saved: () => unknown) {
  const draft = useScreen().note<{ form: SleepForm; before: SleepForm }>('sleepForm')
  const { save, busy } = useSave()
  let isOpen = false

  const written = (form: SleepForm) => ({ time: form.startTime.slice(0, 10), ...form, duration: secondsSlept(form) })
  const submit = (form: SleepForm, body: () => Partial<SleepForm>) =>
    save({
      checks: [secondsSlept(form) <= 0 && (form.id ? '醒来时间需晚于入睡时间' : '结束时间必须晚于开始时间')],
      async send() {
        const reply = await saveForm($api.updateSleep)
        return isDone(reply) ? reply : { ...reply, msg: reply.msg || (form.id ? '修改失败' : '保存失败，请稍后重试') }
      },
      done: form.id ? '修改成功' : '睡眠记录已保存',
    })

  /** Answers the form as it was left, unless it was saved. */
  async function open(start: SleepForm, before = { ...start }): Promise<SleepForm | undefined> {
    if (isOpen) return
    isOpen = true
    const form = reactive({ ...start })
    const { saveForm } = useForm(sleep, form, { record: before, opened: before, written })
    const stop = watch(form, () => draft.write({ form, before }), { immediate: true })
    const isSaved = await ask<boolean>(SleepSheet, { modelValue: form, busy, save: () => submit(form, body) })
    stop()
    draft.drop()
    isOpen = false
    if (!isSaved) return form
    await saved()
  }

  onMounted(() => {
    const left = draft.read()
    if (left) void open(left.form, left.before)
  })
  return open
}
