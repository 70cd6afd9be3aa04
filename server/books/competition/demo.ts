import { type Match, resultOf, startMatch } from '../../../model/books/competition'
import { readMoment } from '../../../model/day'
import type { PhoneDemo } from '../../demo/phone'

const PAIRINGS = [
  { type: '乒乓球', teamA: '小满', teamB: '老周', totalRounds: 5, points: 11 },
  { type: '羽毛球', teamA: '小满和阿宁', teamB: '市场部', totalRounds: 3, points: 21 },
  { type: '乒乓球', teamA: '小满', teamB: '爸爸', totalRounds: 3, points: 11 },
  { type: '排球', teamA: '蓝队', teamB: '红队', totalRounds: 3, points: 25 },
]

export const phoneDemo: PhoneDemo = ({ day, days }) => ({
  matchHistory: Array.from({ length: days }, (_, i): Match => {
    const { points, ...settings } = PAIRINGS[i % PAIRINGS.length]!
    const roundHistory = Array.from({ length: settings.totalRounds }, (_, round) => {
      const fewer = points - 2 - ((i + 3 * round) % 7)
      return (i + round) % 5 < 3 ? { teamA: points, teamB: fewer } : { teamA: fewer, teamB: points }
    })
    const ended = readMoment(`${day(i + 1)} ${19 + (i % 2)}:${10 + ((i * 17) % 50)}:00`)
    return { id: String(+ended), date: ended.toISOString(), ...resultOf({ ...startMatch(settings), roundHistory }) }
  }),
  matchRunning: undefined,
})
