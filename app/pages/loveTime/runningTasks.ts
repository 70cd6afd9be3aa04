import type { Run } from '@model/run'
import { definePhoneStore } from '@/use/definePhoneStore'
import type { Activity } from './activities'

export interface RunningTask extends Activity, Run {
  taskId: string
}

/** The running timers, one for each activity, in the order in which they were started. */
export const useRunningTasks = definePhoneStore<RunningTask[]>('runningTasks', [], {
  perAccount: true,
  passing: true,
  isSound: (tasks) => tasks.every(({ startTime, name }) => Number.isFinite(startTime) && typeof name === 'string'),
})
