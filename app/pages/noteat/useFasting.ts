import { MODES, type Mode, PRESETS, type Preset, phaseOf, windowOf } from '@model/books/noteat'
import { clockOf, isClock } from '@model/day'
import { type Run, paused, resumed, secondsOf } from '@model/run'
import { computed, shallowRef, watch } from 'vue'
import { clock } from '@/shell/clock'
import { toast } from '@/shell/notice'
import { definePhoneStore } from '@/use/definePhoneStore'
import { useNow } from '@/use/useTimer'

const useMode = definePhoneStore<Mode>('selectedFastingMode', '16:8', { isSound: (mode) => Object.hasOwn(MODES, mode) })
const usePreset = definePhoneStore<Preset>('selectedScheduleType', 'normal', { isSound: (preset) => Object.hasOwn(PRESETS, preset) })
const useCustomStart = definePhoneStore<string>('customFastingStartTime', '10:00', { isSound: isClock })

/** The settings and the clock. The clock is set from the time of day and then keeps running, even while the phone sleeps. */
export function useFasting() {
  const [mode, preset, customStart] = [useMode(), usePreset(), useCustomStart()]
  const windowFor = (preset: Preset) => windowOf(mode.data.value, preset, customStart.data.value)
  const eatingWindow = computed(() => windowFor(preset.data.value))

  const run = shallowRef<Run>({ startTime: +clock.now() })
  const now = useNow(() => run.value.startTime + (run.value.pausedMs ?? 0))
  const seconds = computed(() => secondsOf(run.value, now.value))
  const phaseAfter = (seconds: number) => phaseOf(eatingWindow.value, clockOf(new Date(run.value.startTime)), seconds)
  const phase = computed(() => phaseAfter(seconds.value))
  // The message is only shown when time passes, and not when the setting changes or the clock is reset.
  watch(seconds, (seconds, before) => {
    const { isFasting } = phase.value
    if (seconds > before && isFasting !== phaseAfter(before).isFasting) toast(isFasting ? '进入禁食时间' : '进入进食窗口')
  })

  const isPaused = computed(() => run.value.pausedAt !== undefined)
  const reset = () => (run.value = { startTime: +clock.now() })
  return {
    settings: [mode, preset, customStart],
    mode: mode.data,
    preset: preset.data,
    customStart: customStart.data,
    eatingWindow,
    windowFor,
    phase,
    clockText: computed(() => clockOf(new Date(now.value)).slice(0, 5)),
    isPaused,
    reset,
    toggle: () => (run.value = (isPaused.value ? resumed : paused)(run.value, +clock.now())),
    async setMode(chosen: Mode) {
      if (!(await mode.set(chosen))) return
      reset()
      toast(`已切换至${chosen}模式`)
    },
    setPreset: async (chosen: Preset) => (await preset.set(chosen)) && reset(),
    async setCustomStart(time: string) {
      if (!(await customStart.set(time))) return
      reset()
      toast(`已更新为${windowFor('custom').text}`)
    },
  }
}
