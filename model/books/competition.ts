import { momentOf } from '../day'
import { sum } from '../decimal'
import { type Shaped, is } from '../shape'

/* Matches between two teams, which consist of several games. They are only stored on the phone. */

export const TEAMS = ['teamA', 'teamB'] as const

const text = is.text(Infinity)
const count = is.whole(0, Infinity)
const scoresShape = is.object({ teamA: count, teamB: count })
const played = { type: text, teamA: text, teamB: text, totalRounds: count, roundHistory: is.list(scoresShape, Infinity) }

/** The current match. `totalRounds` is the number of games that was agreed on. */
export const boardShape = is.object({ ...played, currentRound: count, currentScores: scoresShape })
/** A finished match. `totalRounds` is the number of games that were played. */
export const matchShape = is.object({ ...played, id: text, date: text, totalScores: scoresShape, winner: text })
export type Scores = Shaped<typeof scoresShape>
export type Board = Shaped<typeof boardShape>
export type Match = Shaped<typeof matchShape>
export type Settings = Pick<Board, 'type' | 'teamA' | 'teamB' | 'totalRounds'>

export const formatDate = (date: string) => momentOf(new Date(date)).slice(0, 16)
export const scoreText = ({ teamA, teamB }: Scores) => `${teamA} - ${teamB}`

export const withoutPoints = <B>(board: B) => ({ ...board, currentScores: { teamA: 0, teamB: 0 } })
export const startMatch = (settings: Settings): Board => withoutPoints({ ...settings, currentRound: 1, roundHistory: [] })

/** Adds the current game to the finished ones, unless nobody has scored in it. */
export function endMatch(board: Board): Board {
  const { currentScores, roundHistory } = board
  const hasPoints = currentScores.teamA || currentScores.teamB
  return hasPoints ? withoutPoints({ ...board, roundHistory: [...roundHistory, currentScores] }) : board
}
export const endCurrentRound = (board: Board): Board => ({ ...endMatch(board), currentRound: board.currentRound + 1 })

/** In these sports, whoever wins more games wins the match. */
const PLAYED_BY_GAMES = ['乒乓球', '羽毛球', '排球']

/** In other sports, or if both have won the same number of games, the sum of all points decides. */
export function winnerOf({ type, teamA, teamB, roundHistory }: Pick<Board, 'type' | 'teamA' | 'teamB' | 'roundHistory'>): string {
  const lead = (worth: (points: number) => number) => sum(roundHistory.map((game) => worth(game.teamA - game.teamB)))
  const ahead = (PLAYED_BY_GAMES.includes(type) && lead(Math.sign)) || lead((points) => points)
  if (!ahead) return '平局'
  return ahead > 0 ? teamA : teamB
}

export function resultOf(board: Board): Omit<Match, 'id' | 'date'> {
  const { type, teamA, teamB, roundHistory } = board
  const pointsOf = (team: keyof Scores) => sum(roundHistory.map((scores) => scores[team]))
  const totalScores = { teamA: pointsOf('teamA'), teamB: pointsOf('teamB') }
  return { type, teamA, teamB, totalRounds: roundHistory.length, roundHistory, totalScores, winner: winnerOf(board) }
}
