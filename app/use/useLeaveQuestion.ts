import { onBeforeUnmount, ref, watch } from 'vue'
import { modal } from '@/shell/dialogs'
import { router } from '@/shell/router'
import { useBackKey } from './useBackKey'

/**
 * Leaving a form with unsaved contents asks first. What a screen fills in by itself before the user has touched it
 * is nothing that could be lost.
 */
export function useLeaveQuestion(form: object, isUnsaved: () => boolean) {
  const isTouched = ref(false)
  const asked = ref(false)
  const shown = ref('')
  watch(form, () => isTouched.value || (shown.value = JSON.stringify(form)), { deep: true, flush: 'sync', immediate: true })

  const touch = () => (isTouched.value = true)
  const gestures = ['pointerdown', 'keydown', 'input'] as const
  for (const gesture of gestures) addEventListener(gesture, touch, { capture: true, once: true })
  onBeforeUnmount(() => gestures.forEach((gesture) => removeEventListener(gesture, touch, { capture: true })))

  useBackKey(
    async () => {
      const texts = { title: '还没有保存', text: '离开后，刚才填写的内容会丢失', cancel: '继续编辑', confirm: '离开', danger: true }
      if (!(await modal(texts))) return
      asked.value = true
      await router.back()
    },
    () => !asked.value && isTouched.value && isUnsaved() && JSON.stringify(form) !== shown.value,
  )
  /** Whether the user has left the field as he found it. */
  const isAsShown = (name: string) => {
    const before = JSON.parse(shown.value) as Record<string, unknown>
    return name in before && JSON.stringify(before[name]) === JSON.stringify((form as typeof before)[name])
  }
  return { isTouched, isAsShown }
}
