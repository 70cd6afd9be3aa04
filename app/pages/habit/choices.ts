import { HABIT_GROUPS } from '@model/books/habit'
import { WEEK_CHARS } from '@model/day'
import { numbered } from '@/shell/pickers'

export const groupChoices = numbered(HABIT_GROUPS)
/** These begin with Monday. */
export const weekChoices = [1, 2, 3, 4, 5, 6, 0].map((value) => ({ value, text: `周${WEEK_CHARS[value]}` }))
