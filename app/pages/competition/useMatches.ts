import { type Board, type Match, boardShape, matchShape } from '@model/books/competition'
import { is } from '@model/shape'
import { definePhoneStore } from '@/use/definePhoneStore'

/** Newest first. */
export const useMatchHistory = definePhoneStore<Match[]>('matchHistory', [], { isSound: is.list(matchShape, Infinity) })

/** The score board, in case the user leaves during a match or the app is reloaded or killed. */
export const useRunningMatch = definePhoneStore<Board | null>('matchRunning', null, { isSound: boardShape })
