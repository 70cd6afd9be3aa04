import type { Component } from 'vue'
import { ask, openDialogs } from './dialogs'
import { layers } from './drawnLayers'

/*
 * Pickers with wheels that open from the bottom, above any sheet. Each returns what was chosen, or undefined. Their code is
 * loaded when the first one opens.
 */

const TITLES = { day: '选择日期', monthDay: '选择日期', month: '选择月份', year: '选择年份', time: '选择时间', moment: '选择时间' }

/** While the code or the choices are loading, the user may tap again. The picker still opens only once. */
const askOnce = <T>(picker: Component, props: { title: string; [prop: string]: unknown }) =>
  openDialogs.some((open) => open.component === picker && (open.props as typeof props).title === props.title)
    ? undefined
    : ask<T>(picker, props)

/** A picker always has a title. If it comes from a form's label, it may end in a colon. */
const openWheels = async <T>({ title = '', ...props }: { kind: string; title?: string; [prop: string]: unknown }) =>
  askOnce<T>(await layers.wheels(), {
    ...props,
    title: title.replace(/[:：]\s*$/, '') || TITLES[props.kind as keyof typeof TITLES] || '请选择',
  })

export interface Choice<T extends string | number = string | number> {
  value: T
  text: string
}
/** Choices whose position in the list is stored. */
export const numbered = (texts: readonly string[]): Choice<number>[] => texts.map((text, value) => ({ value, text }))
/** The whole numbers from one to another. Each is followed by the unit, or has a text of its own. */
export const counted = (from: number, to: number, unit: string | ((n: number) => string) = ''): Choice<number>[] =>
  Array.from({ length: to - from + 1 }, (_, i) => from + i).map((value) => ({
    value,
    text: typeof unit === 'string' ? value + unit : unit(value),
  }))

export const pickOne = <T extends string | number>(choices: readonly Choice<T>[], current?: T, title = '') =>
  openWheels<T>({ kind: 'choice', choices, current, title })

/** Lets the user choose several. They are returned in the order of the list. If the picker doesn't open, nothing changes. */
export const pickMany = async <T extends string | number>(choices: readonly Choice<T>[], chosen: readonly T[], title = '') =>
  (await askOnce<T[]>(await layers.toggles(), { choices, chosen, title })) ?? [...chosen]

export interface NumberWheel {
  min?: number
  max: number
  step?: number
  unit?: string
}
/**
 * One wheel for each number: `pickNumbers([{ max: 23, unit: '小时' }, { max: 59, unit: '分钟' }], [7, 30], '睡眠目标')`. If a wheel lacks
 * the current number, it is added.
 */
export const pickNumbers = <const W extends readonly NumberWheel[]>(wheels: W, numbers: readonly number[] = [], title = '') =>
  openWheels<{ [place in keyof W]: number }>({ kind: 'numbers', wheels, numbers, title })

interface DateOptions {
  title?: string
  min?: string
  max?: string
  /** Days that are offered above the wheels and chosen with one tap. */
  quick?: readonly Choice[]
}
/** Returns a day such as "2026-03-14". `current` may be a day or a moment. */
export const pickDay = (current = '', options: DateOptions = {}) => openWheels<string>({ kind: 'day', current, ...options })
/** Returns a date without a year, such as "03-14". */
export const pickMonthDay = (current = '', options: { title?: string } = {}) =>
  openWheels<string>({ kind: 'monthDay', current, ...options })
/** "2026-03" */
export const pickMonth = (current = '', options: DateOptions = {}) => openWheels<string>({ kind: 'month', current, ...options })
/** "2026" */
export const pickYear = (current = '', options: DateOptions = {}) => openWheels<string>({ kind: 'year', current, ...options })
/** "09:30" */
export const pickTime = (current = '', options: { title?: string } = {}) => openWheels<string>({ kind: 'time', current, ...options })
/** "2026-03-14 09:30:00", or without the seconds. */
export const pickMoment = (current = '', options: DateOptions & { seconds?: boolean } = {}) =>
  openWheels<string>({ kind: 'moment', current, ...options })
