import { describe, expect, test } from 'vitest'
import { clock, code, day, decimal, json, money, ref, text, whole } from './fields'

describe('what comes in', () => {
  test.each([
    [money(), '12.', 1200],
    [money(), '1.005', 101],
    [money(), 1.15, 115],
    [money(), -0.07, -7],
    [money(), '', null],
    [money(), '1e-9', 0],
    [decimal(), '0', 0],
    [whole(), null, null],
    [code([1, 2, 3]), undefined, 1],
    [ref('type'), '17', 17],
    [ref('type'), '', 0],
    [text(4), '😀😀😀😀', '😀😀😀😀'],
    [text(3), 123, '123'],
    [day(), '2026-03-14', '2026-03-14'],
    [json(), '[{"name":"a"}]', '[{"name":"a"}]'],
    [json(), [{ name: 'a' }], '[{"name":"a"}]'],
  ])('%# keeps %j as %j', (field, value, stored) => expect(field.read(value)).toBe(stored))

  test.each([
    [money(), 'abc'],
    [money(), Infinity],
    [money(), {}],
    [money(), '1e99'],
    [whole(), '1.5'],
    [code([0, 1]), 2],
    [text(3), '一二三四'],
    [text(3), ['a']],
    [day(), '2026-02-30'],
    [clock(), '25:00'],
    [json(), '{'],
  ])('%# refuses %j', (field, value) => expect(() => field.read(value)).toThrow(/./))
})

test('money goes out without binary tails', () => {
  expect(money().show(115)).toBe(1.15)
  expect(money().show(1999)).toBe(19.99)
  expect(money().show(null)).toBeNull()
})
