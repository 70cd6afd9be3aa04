import { type Board, type Match, boardShape, matchShape } from '@model/books/competition'
import { is } from '@model/shape'
import { keptOnPhone } from '@/use/keptOnPhone'

/** Newest first. */
export const useMatchHistory = keptOnPhone<Match[]>('matchHistory', [], { isSound: is.list(matchShape, Infinity) })

/** The score board, in case the user leaves during a match or the app is reloaded or killed. */
export const useRunningMatch = keptOnPhone<Board | null>('matchRunning', null, { isSound: boardShape })
