import type { Meal } from '@model/books/eat/meals'
import { clockOf } from '@model/day'
import { weekText } from '@model/dayText'
import { clock } from '@/shell/clock'
import { router } from '@/shell/router'

/** "2026/03/05 周四 08:30". */
export const mealTime = (time: string) => time && `${time.slice(0, 10).replaceAll('-', '/')} ${weekText(time)} ${time.slice(11, 16)}`

/** Adds a meal for now, or for the same time on another day. */
export const addMeal = (day?: string) => router.open('/pages/eat/addEat', { id: 0, ...(day && { time: `${day} ${clockOf(clock.now())}` }) })
export const openMeal = (item: Meal) => router.open('/pages/eat/eatDetail', { item })
