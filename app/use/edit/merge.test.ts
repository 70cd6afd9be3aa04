/*
 * Checks on its own how `merge` combines a form with a record that was changed elsewhere. The rows
 * list only what differs from the common `before`, on either side, and name the values that the
 * form shows afterwards. They also name the clashes that the user has to decide and the lists that
 * could be joined without asking.
 */
import { code, listed, money, recordKind, text } from '@model/fields'
import { expect, test } from 'vitest'
import { type Moved, type Values, merge } from './merge'

/**
 * `together` makes the type and the time of a repetition one value. If only the time was changed
 * here and both were changed there, the clash names both, and the form keeps 2,4 with its own type
 * 1.
 */
const task = recordKind(
  'task',
  {
    name: text(20, '名称'),
    price: money('单价'),
    repeatType: code([0, 1, 2], '重复'),
    repeatTime: text(20),
    images: listed(text(200)),
    subjects: text(200, '科目'),
  },
  { together: [['repeatType', 'repeatTime']] },
)
/**
 * The images are entries in one text, separated by commas, while the subjects are matched by id.
 * That is why entry 2, removed there and untouched here, can go while the new entry 3 stays.
 */
const before = {
  name: '早班',
  price: '30',
  repeatType: 1,
  repeatTime: '2',
  images: 'a',
  subjects: [
    { id: 1, grade: 60 },
    { id: 2, grade: 70 },
  ],
}

test.each<[string, here: Values, there: Values, shown: Values, moved?: Partial<Moved>]>([
  ["fields that weren't changed here are taken from the record", { name: '夜班' }, { price: '40' }, { name: '夜班', price: '40' }],
  ["the same amount in another form isn't a change", { price: '35' }, { price: '30.00' }, { price: '35' }],
  ['the same change in both places needs no question', { name: '夜班' }, { name: '夜班' }, { name: '夜班' }],
  [
    'two different changes of a value need a question',
    { name: '夜班' },
    { name: '中班' },
    { name: '夜班' },
    { clashes: [{ names: ['name'], here: { name: '夜班' }, there: { name: '中班' } }] },
  ],
  [
    'two fields that form one value are never mixed',
    { repeatTime: '2,4' },
    { repeatType: 2, repeatTime: '15' },
    { repeatType: 1, repeatTime: '2,4' },
    {
      clashes: [
        { names: ['repeatType', 'repeatTime'], here: { repeatType: 1, repeatTime: '2,4' }, there: { repeatType: 2, repeatTime: '15' } },
      ],
    },
  ],
  [
    'a list that has grown in both places is shown completely',
    { images: 'a,c' },
    { images: 'a,b' },
    { images: 'a,b,c' },
    { joined: ['images'] },
  ],
  [
    'a list that has lost an entry needs a question',
    { images: 'a,c' },
    { images: 'b' },
    { images: 'a,c' },
    { clashes: [{ names: ['images'], here: { images: 'a,c' }, there: { images: 'b' } }] },
  ],
  [
    'entries with an id are changed, added and removed separately',
    {
      subjects: [
        { id: 1, grade: 65 },
        { id: 2, grade: 70 },
        { id: 3, grade: 80 },
      ],
    },
    { subjects: [{ id: 1, grade: 60 }] },
    {
      subjects: [
        { id: 1, grade: 65 },
        { id: 3, grade: 80 },
      ],
    },
  ],
  [
    'an entry that was changed in both places needs a question',
    { subjects: [{ id: 1, grade: 65 }] },
    { subjects: [{ id: 1, grade: 66 }] },
    {},
    { clashes: [{ names: ['subjects'], here: { subjects: [{ id: 1, grade: 65 }] }, there: { subjects: [{ id: 1, grade: 66 }] } }] },
  ],
])('%s', (_, typed, elsewhere, shown, moved) => {
  // Only the keys that a row changes here count as typed.
  const sides = { before: [before] as [Values], here: { ...before, ...typed }, typed: new Set(Object.keys(typed)) }
  const { form, ...rest } = merge(task, { ...sides, there: { ...before, ...elsewhere } })
  expect(form).toMatchObject(shown)
  // A row without `moved` thus expects that there is neither a clash nor a joined list.
  expect(rest).toEqual({ clashes: [], joined: [], ...moved })
})

test("what was sent without a reply isn't a change by another device", () => {
  const here = { ...before, name: '中班' }
  const sides = { here, typed: new Set(['name']), there: { ...before, name: '夜班' } }
  // With the sent version among the earlier ones, 夜班 on the server is the user's own save, and 中班
  // just follows it. If only 早班 is known, the same values are two competing changes.
  expect(merge(task, { ...sides, before: [before, { ...before, name: '夜班' }] }).clashes).toEqual([])
  expect(merge(task, { ...sides, before: [before] }).clashes).toHaveLength(1)
})
