import { expect, test } from 'vitest'
import { endCurrentRound, endMatch, resultOf, scoreText, startMatch } from './competition'

test.each([
  ['11:9 11:9 0:11', 3, '22 - 29', '乙'],
  ['11:9 0:0', 1, '11 - 9', '甲'],
  ['11:9 9:11 5:5', 3, '25 - 25', '平局'],
  ['0:0', 0, '0 - 0', '平局'],
])('a match of %s, ended twice', (games, rounds, totals, winner) => {
  let board = startMatch({ type: '排球', teamA: '甲', teamB: '乙', totalRounds: 3 })
  for (const [i, game] of games.split(' ').entries()) {
    const [teamA, teamB] = game.split(':').map(Number) as [number, number]
    board = { ...(i ? endCurrentRound(board) : board), currentScores: { teamA, teamB } }
  }
  const result = resultOf(endMatch(endMatch(board)))
  expect([result.totalRounds, scoreText(result.totalScores), result.winner]).toEqual([rounds, totals, winner])
})
