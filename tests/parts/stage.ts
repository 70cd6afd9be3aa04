import { type Component, createApp, h, reactive, ref } from 'vue'
import Keypad from '@/components/form/Keypad.vue'
import CountUpClock from '@/pages/studyPlan/CountUpClock.vue'
import type { LiveScreen } from '@/shell/router'
import { screenKey } from '@/use/useScreen'

/* A single part on a screen, which the test can use as `stage`. */

const PARTS = { Keypad, CountUpClock }
const screen = { params: {}, shows: new Set(), hides: new Set(), visible: true } as LiveScreen

const stage = {
  props: reactive<Record<string, unknown>>({}),
  part: ref<InstanceType<typeof CountUpClock>>(),
  changes: [] as { seconds: number }[],
  show(name: keyof typeof PARTS, props: object) {
    Object.assign(stage.props, props)
    const heard = {
      onChange: (change: { seconds: number }) => stage.changes.push(change),
      'onUpdate:modelValue': (value: unknown) => 'modelValue' in props && (stage.props.modelValue = value),
    }
    createApp(() => h(PARTS[name] as Component, { ...stage.props, ...heard, ref: stage.part }))
      .provide(screenKey, screen)
      .mount(document.body)
  },
}
export type Stage = typeof stage
Object.assign(globalThis, { stage })
