import { expect, test } from 'vitest'
import { endCurrentRound, endMatch, resultOf, scoreText, startMatch } from './competition'

test.each([
  ['排球', '11:9 11:9 0:11', 3, '22 - 29', '甲'],
  ['足球', '11:9 11:9 0:11', 3, '22 - 29', '乙'],
  ['排球', '11:9 0:0', 1, '11 - 9', '甲'],
  ['排球', '11:9 9:12 5:5', 3, '25 - 26', '乙'],
  ['排球', '11:9 9:11 5:5', 3, '25 - 25', '平局'],
  ['排球', '0:0', 0, '0 - 0', '平局'],
])('a match of %s: %s, ended twice', (type, games, rounds, totals, winner) => {
  let board = startMatch({ type, teamA: '甲', teamB: '乙', totalRounds: 3 })
  for (const [i, game] of games.split(' ').entries()) {
    const [teamA, teamB] = game.split(':').map(Number) as [number, number]
    board = { ...(i ? endCurrentRound(board) : board), currentScores: { teamA, teamB } }
  }
  const result = resultOf(endMatch(endMatch(board)))
  expect([result.totalRounds, scoreText(result.totalScores), result.winner]).toEqual([rounds, totals, winner])
})
