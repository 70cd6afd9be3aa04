import { describe, expect, test } from 'vitest'
import { choice, clock, code, day, decimal, json, jsonText, money, ranged, recordKind, required, sealed, text, whole } from './fields'
import { Refusal } from './refusal'
import { is } from './shape'

const steps = is.list(is.object({ name: is.text(3), minutes: is.optional(is.whole(0, 60)) }), 2)
const marks = is.map(is.day, is.either(is.oneOf(null), is.numberText(0, 10)))

describe('incoming values', () => {
  test.each([
    [money(), '12.', 1200],
    [money(), '1.005', 101],
    [money(), 1.15, 115],
    [money(), -0.07, -7],
    [money(), '', null],
    [money(), '1e-9', 0],
    [decimal(), '0', 0],
    [whole(), null, null],
    [code([1, 2, 3], '选项'), undefined, 1],
    [choice('type'), '17', 17],
    [choice('type'), '', 0],
    [text(4), '😀😀😀😀', '😀😀😀😀'],
    [text(3), 123, '123'],
    [day(), '2026-03-14', '2026-03-14'],
    [json(steps), '[{"name":"a"}]', '[{"name":"a"}]'],
    [jsonText(steps), [{ name: 'a', minutes: 60, old: 1 }], '[{"name":"a","minutes":60,"old":1}]'],
    [jsonText(steps), null, ''],
    [json(marks), { '2026-03-14': '1.5', '2026-03-15': null }, '{"2026-03-14":"1.5","2026-03-15":null}'],
    [ranged(money(), 0, 5), '5', 500],
    [ranged(whole(), 1, 5), '', null],
    [required(whole()), 0, 0],
  ])('%# keeps %j as %j', (field, value, stored) => expect(field.read(value)).toBe(stored))

  test.each([
    [money(), 'abc'],
    [money(), Infinity],
    [money(), {}],
    [money(), '1e99'],
    [whole(), '1.5'],
    [code([0, 1], '选项'), 2],
    [text(3), '一二三四'],
    [text(3), ['a']],
    [day(), '2026-02-30'],
    [clock(), '25:00'],
    [decimal(), 1e300],
    [ranged(money(), 0), -0.01],
    [ranged(whole(), 1, 5), 6],
    [required(text(3)), ' '],
    [required(choice('type')), 0],
    [required(money()), undefined],
    [json(steps), '{'],
    [json(steps), '[null]'],
    [json(steps), [{}]],
    [json(steps), [{ name: 'abcd' }]],
    [json(steps), [{ name: 'a', minutes: 1.5 }]],
    [json(steps), [{ name: 'a', more: {} }]],
    [jsonText(steps), [{ name: 'a' }, { name: 'b' }, { name: 'c' }]],
    [json(marks), { today: '1' }],
    [json(marks), { '2026-03-14': '11' }],
  ])('%# refuses %j', (field, value) => expect(() => field.read(value)).toThrow(Refusal))
})

test('a required field must be sent, unless it has a default', () => {
  expect([whole('杯数'), whole('杯数', 7), choice('type')].map((field) => required<number | null>(field).required)).toEqual([
    true,
    false,
    true,
  ])
})

test('money is sent without rounding errors', () => {
  expect(money().show(115)).toBe(1.15)
  expect(money().show(1999)).toBe(19.99)
  expect(money().show(null)).toBeNull()
})

test('a field whose name is that of an id is declared as one', () => {
  expect(() => recordKind('card', { cardId: sealed(text(20)) })).toThrow('card.cardId is sealed')
  expect(() => recordKind('payment', { cardId: required(whole()) })).toThrow('payment.cardId looks like the id of a record')
})
