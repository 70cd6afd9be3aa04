import { expect, test } from 'vitest'
import { addUp } from '../money'
import { type Terms, calMoney, periodStarts, scheduleOf, yearEndFrom } from './saveMoney'

test.each([
  [0, '2024-01-01', '2024-12-31', 10, 0, 366, 3660],
  [1, '2024-01-01', '2024-12-31', 10, 0, 53, 530],
  [2, '2024-01-01', '2024-12-31', 10, 0, 12, 120],
  [0, '2024-03-01', '2025-02-28', 10, 5, 365, 335800],
  [1, '2024-03-01', '2025-02-28', 10, 5, 53, 7420],
  [2, '2024-03-01', '2025-02-28', 10, 5, 12, 450],
  [0, '2026-01-01', '2026-12-31', 0.1, 0.01, 365, 700.8],
  [1, '2026-01-01', '2026-12-30', 10, 10, 52, 13780],
  [1, '2026-03-01', '2026-03-07', 1, 0, 1, 1],
  [1, '2026-03-01', '2026-03-08', 1, 0, 2, 2],
  [2, '2024-01-31', '2024-03-01', 1, 0, 1, 1],
  [2, '2024-01-01', '2024-02-01', 1, 0, 1, 1],
  [2, '2024-01-01', '2024-03-02', 0.1, 0, 3, 0.3],
] as const)(
  'type %i from %s to %s, %d rising by %d: %i rows of together %d',
  (planType, startDate, endDate, first, step, count, target) => {
    const plan: Terms = { planType, planWay: step ? 1 : 0, dayAmount: first, stepAmount: step || 1, startDate, endDate }
    const rows = scheduleOf(plan, [])
    expect([rows.length, calMoney(plan), rows.at(-1)!.total, addUp(rows.map((row) => row.amount!))]).toEqual([
      count,
      target,
      target,
      target,
    ])
  },
)

test('months and years are correct after a short February', () => {
  const plan = { planType: 2, startDate: '2024-01-31', endDate: '2024-05-01' } as Terms
  expect(periodStarts(plan)).toEqual(['2024-01-31', '2024-03-02', '2024-04-02'])
  expect(['2024-03-10', '2024-02-29'].map(yearEndFrom)).toEqual(['2025-03-09', '2025-02-28'])
})
