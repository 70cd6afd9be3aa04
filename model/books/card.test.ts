import { expect, test } from 'vitest'
import { nextPeriod, renewalEnd, subscriptionEnd } from './card'

test.each([
  ['2023-01-31', 0, '2023-03-02', '2023-03-01'],
  ['2024-01-31', 0, '2024-03-01', '2024-02-29'],
  ['2024-07-01', 0, '2024-07-31', '2024-07-30'],
  ['2023-11-30', 1, '2024-02-29', '2024-02-29'],
  ['2024-06-01', 1, '2024-08-31', '2024-08-31'],
  ['2024-02-29', 2, '2025-02-28', '2025-02-28'],
  ['2023-03-01', 2, '2024-02-29', '2024-02-29'],
])('from %s, cycle %i ends on %s, and on %s after a renewal', (start, cycle, first, renewed) => {
  expect([subscriptionEnd(start, cycle), renewalEnd(start, cycle)]).toEqual([first, renewed])
})

test('a renewal continues from the end date, and a permanent subscription keeps its hundred years', () => {
  expect(nextPeriod({ paymentCycle: 0, startDate: '2024-01-01', endDate: '2024-01-31' })).toEqual({
    startDate: '2024-02-01',
    endDate: '2024-03-01',
  })
  const dates = { startDate: '2024-05-10', endDate: subscriptionEnd('2024-05-10', 3) }
  expect(nextPeriod({ paymentCycle: 3, ...dates })).toEqual({ startDate: '2024-05-10', endDate: '2124-05-09' })
})
