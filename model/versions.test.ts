import { expect, test } from 'vitest'
import { changedFrom, heldSince, savedAs, versionOn } from './versions'

interface Version {
  from: string
  goal: number
  rule: string
}
/** Reads versions such as "1 goal rule", where 1 is the day of the month. */
const read = (text: string): Version[] =>
  text.split(', ').map((version) => {
    const [day, goal, rule] = version.split(' ') as [string, string, string]
    return { from: `2026-03-${day}`, goal: +goal, rule }
  })
const show = (versions: Version[]) => versions.map(({ from, goal, rule }) => `${from.slice(8)} ${goal} ${rule}`).join(', ')

test.each([
  ['midway', '01 1 daily', '10', { goal: 2 }, '01 1 daily, 10 2 daily'],
  ['on the first day', '01 1 daily', '01', { goal: 2 }, '01 2 daily'],
  ['on a phone whose date is still before the first day', '02 1 daily', '01', { goal: 2 }, '02 2 daily'],
  ['twice in a day', '01 1 daily, 10 2 daily', '10', { rule: 'weekly' }, '01 1 daily, 10 2 weekly'],
  ['and changed back on the same day', '01 1 daily, 10 2 daily', '10', { goal: 1 }, '01 1 daily'],
  ['and changed back later', '01 1 daily, 10 2 daily', '12', { goal: 1 }, '01 1 daily, 10 2 daily, 12 1 daily'],
  ['to the same value', '01 1 daily', '10', { goal: 1 }, '01 1 daily'],
  [
    'before a later version, which keeps its other values',
    '01 1 daily, 20 2 weekly',
    '10',
    { goal: 3 },
    '01 1 daily, 10 3 daily, 20 3 weekly',
  ],
  ['from the beginning on', '01 1 daily, 20 2 weekly', '', { goal: 3 }, '01 3 daily, 20 3 weekly'],
])('changed %s', (_, before, day, values, after) => expect(show(changedFrom(read(before), day && `2026-03-${day}`, values))).toBe(after))

test("if it is saved again where it is still yesterday, today's other changes stay today's", () => {
  const versions = read('01 1 daily, 10 2 daily')
  expect(show(savedAs(versions, { from: '2026-03-09', goal: 2, rule: 'daily' }))).toBe('01 1 daily, 10 2 daily')
  expect(show(savedAs(versions, { from: '2026-03-09', goal: 2, rule: 'weekly' }))).toBe('01 1 daily, 09 1 weekly, 10 2 weekly')
})

test('each day has its version, and a rule is counted from the day on which it was set, whatever else has changed since', () => {
  const versions = read('05 1 daily, 10 2 daily, 15 2 weekly, 20 2 daily')
  const on = (day: string) => `${versionOn(versions, day).from.slice(8)} ${heldSince(versions, day, ['rule']).slice(8)}`
  expect(['2026-03-01', '2026-03-09', '2026-03-14', '2026-03-15', '2026-04-01'].map(on)).toEqual([
    '05 05',
    '05 05',
    '10 05',
    '15 15',
    '20 20',
  ])
})
