import { expect, test } from 'vitest'
import { moneyText, shortMoney, yuan } from './money'

test.each([
  [null, '0.00', '0'],
  [0.05, '0.05', '0.05'],
  [100, '100.00', '100'],
  [1234.5, '1,234.50', '1,234.5'],
  [-999999.995, '-1,000,000.00', '-1,000,000'],
  [0.1 + 0.2, '0.30', '0.3'],
  [-0.001, '0.00', '0'],
  [1e20, '100,000,000,000,000,000,000.00', '100,000,000,000,000,000,000'],
  [1e308, '∞', '∞'],
])('%s is written as %s and %s', (amount, long, short) => {
  expect([moneyText(amount), shortMoney(amount)]).toEqual([long, short])
})

test('the minus sign comes before the currency sign', () => {
  expect([yuan(1234.5), yuan(-1234.5, shortMoney), yuan(null)]).toEqual(['¥1,234.50', '-¥1,234.5', '¥0.00'])
})
