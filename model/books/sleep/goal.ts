import { minuteLabel } from '../../day'

export interface SleepGoal {
  /** A main sleep that starts at this time or earlier is on time. */
  targetSleepTime: string
  slightLateTime: string
  targetHours: number
  /** A shorter main sleep is clearly too short. */
  shortHours: number
}

export const DEFAULT_GOAL: SleepGoal = { targetSleepTime: '23:30', slightLateTime: '00:30', targetHours: 7.5, shortHours: 6.5 }

/** Puts a time on the scale for bedtimes, which goes from noon (720) to noon. So 00:30 (1470) comes after 23:30 (1410). */
export function sleepMinute(clock: string): number {
  const parts = String(clock).split(':')
  if (parts.length !== 2) return 1410
  const minute = (+parts[0]! || 0) * 60 + (+parts[1]! || 0)
  return minute < 720 ? minute + 1440 : minute
}

export const formatSleepMinute = (value: number) => minuteLabel(Math.round(value) % 1440)

/** The goal from a form. What isn't a number gets the default, and no limit is stricter than its target. */
export function settledGoal(form: Record<keyof SleepGoal, string>): SleepGoal {
  const hours = (key: 'targetHours' | 'shortHours') => Math.max(1, (Number.isFinite(+form[key]) && +form[key]) || DEFAULT_GOAL[key])
  const targetSleepTime = form.targetSleepTime || DEFAULT_GOAL.targetSleepTime
  const late = form.slightLateTime || DEFAULT_GOAL.slightLateTime
  return {
    targetSleepTime,
    slightLateTime: sleepMinute(late) < sleepMinute(targetSleepTime) ? targetSleepTime : late,
    targetHours: hours('targetHours'),
    shortHours: Math.min(hours('shortHours'), hours('targetHours')),
  }
}
