import { expect, test } from 'vitest'
import { during, inMonth, onDay, readPeriod } from './period'
import { type Sql, Store, sql } from './store'

const TIMES = ['2024-01-31 23:59:59', '2024-02-01', '2024-02-29 ', '2024-02-29 23:59:59', '2024-03-01 00:00', '2024-03-04', '']
const store = new Store(':memory:')
store.table('log', { id: 'INTEGER', userId: 'INTEGER', time: 'TEXT' }, [['userId', 'time']])
TIMES.forEach((time, id) => store.run(sql`INSERT INTO "log" VALUES (${id}, 1, ${time})`))
const query = (where: Sql) => sql`SELECT "id" FROM "log" WHERE "userId" = 1 AND ${where} ORDER BY "time"`

test.each([
  ['a day', onDay('time')('2024-02-29 08:00:00'), [2, 3]],
  ['a month', inMonth('time')('2024-02'), [1, 2, 3]],
  ['the month of a day', inMonth('time')('2024-03-20'), [4, 5]],
  ['the week of a Sunday', during('time', readPeriod('1', '2024-03-03')), [2, 3, 4]],
  ['a year', during('time', readPeriod(3, 2024)), [0, 1, 2, 3, 4, 5]],
])('%s is found completely, and with the index', (_, where, ids) => {
  expect(store.all(query(where)).map(({ id }) => id)).toEqual(ids)
  expect(store.one(sql`EXPLAIN QUERY PLAN ${query(where)}`)!.detail).toContain('time>? AND time<?')
})

test('an invalid period is refused', () => {
  expect(() => onDay('time')('2023-02-29')).toThrow('日期格式不正确')
  expect(() => inMonth('time')('2024-13')).toThrow('月份格式不正确')
  expect(() => readPeriod(3, 'null')).toThrow('日期格式不正确')
  expect(() => readPeriod(4, '2024-01-01')).toThrow('统计周期不正确')
})
