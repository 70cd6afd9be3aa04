import { expect, test } from 'vitest'
import { addMinutes, daysFrom } from '../../day'
import {
  type Planned,
  type Version,
  changed,
  nextOccurrence,
  occurrenceOn,
  partsOn,
  seenOn,
  spanOf,
  versionsOf,
  withTick,
  without,
} from './schedule'

const plan = (values: Partial<Version>): Planned => ({
  name: '甲',
  color: '#9BB59D',
  icon: 220,
  startTime: '08:00:00',
  endTime: '09:00:00',
  duration: 60,
  subInfo: '[]',
  images: '',
  repeatType: 1,
  repeatTime: '',
  startDate: '2024-02-26',
  endDate: '',
  ...values,
})
const daily = plan({})
const weekly = plan({ repeatType: 2, repeatTime: '2,4,6' })

/**
 * What each day shows, across a leap day, the end of a month and the clock change in New York. It is the name of the schedule, or
 * "-".
 */
const shown = (plan: Planned | undefined, days = 14) =>
  daysFrom('2024-02-27', days)
    .map((day) => (plan && occurrenceOn(plan, day)?.name) ?? '-')
    .join('')

type Change = (plan: Planned) => Planned | undefined
const change =
  (scope: 'one' | 'future' | 'all', day: string, values: Partial<Version>): Change =>
  (plan) =>
    changed(plan, scope, day, values)
const remove =
  (day: string, andLater = false): Change =>
  (plan) =>
    without(plan, day, andLater)

/** The record that the editor gets for a day. */
const open =
  (day: string): Change =>
  (plan) => ({ ...plan, ...seenOn(plan, day), history: { ...plan.history, versions: versionsOf(plan) } })

const rename = (name: string) => ({ name, startDate: '2024-02-26' })

test.each<[string, Planned, Change[], string]>([
  // From Tuesday 27 February to Monday 11 March.
  ['untouched', daily, [], '甲甲甲甲甲甲甲甲甲甲甲甲甲甲'],
  ['Monday, Wednesday, Friday', weekly, [], '-甲-甲--甲-甲-甲--甲'],
  ['one day changed', daily, [change('one', '2024-02-29', rename('乙'))], '甲甲乙甲甲甲甲甲甲甲甲甲甲甲'],
  [
    'one day changed twice',
    daily,
    [change('one', '2024-02-29', rename('乙')), open('2024-02-29'), change('one', '2024-02-29', rename('丙'))],
    '甲甲丙甲甲甲甲甲甲甲甲甲甲甲',
  ],
  ['from the leap day on', daily, [change('future', '2024-02-29', rename('乙'))], '甲甲乙乙乙乙乙乙乙乙乙乙乙乙'],
  [
    'changed twice from a day on, then with another rule',
    daily,
    [change('future', '2024-02-29', rename('乙')), change('future', '2024-03-06', { ...rename('丙'), repeatType: 2, repeatTime: '1' })],
    '甲甲乙乙乙乙乙乙----丙-',
  ],
  [
    'a later change also applies to single days, but not to earlier ones',
    daily,
    [change('one', '2024-02-28', rename('一')), change('one', '2024-03-02', rename('二')), change('future', '2024-03-01', rename('乙'))],
    '甲一甲乙乙乙乙乙乙乙乙乙乙乙',
  ],
  ['from its first day on means all of it', daily, [change('future', '2024-02-26', rename('乙'))], '乙乙乙乙乙乙乙乙乙乙乙乙乙乙'],
  [
    'from a day on, starting even later',
    daily,
    [change('future', '2024-02-29', { name: '乙', startDate: '2024-03-05' })],
    '甲甲-----乙乙乙乙乙乙乙',
  ],
  [
    'a change of all days replaces the others and keeps deleted days',
    daily,
    [
      remove('2024-02-28'),
      change('one', '2024-02-29', rename('二')),
      change('future', '2024-03-03', rename('乙')),
      change('all', '', rename('丁')),
    ],
    '丁-丁丁丁丁丁丁丁丁丁丁丁丁',
  ],
  ['one day deleted', weekly, [remove('2024-02-28')], '---甲--甲-甲-甲--甲'],
  ['that day and all later ones deleted', daily, [remove('2024-03-01', true)], '甲甲甲-----------'],
  [
    'deleted from a day in an earlier version on',
    daily,
    [change('future', '2024-03-04', rename('乙')), remove('2024-03-02', true)],
    '甲甲甲甲----------',
  ],
  [
    'moved to a later start for all later days, then deleted from there on',
    daily,
    [change('future', '2024-02-29', { startDate: '2024-03-05' }), remove('2024-03-05', true)],
    '甲甲------------',
  ],
  [
    'moved to Mondays and Fridays from a day on, then to Mondays for all',
    daily,
    [change('future', '2024-03-04', { repeatType: 2, repeatTime: '2,6' }), change('all', '2024-02-28', { repeatType: 2, repeatTime: '2' })],
    '------甲------甲',
  ],
  [
    'moved to Mondays and Fridays from a day on, then renamed for all',
    daily,
    [change('future', '2024-03-04', { repeatType: 2, repeatTime: '2,6' }), change('all', '2024-02-28', { name: '乙' })],
    '乙乙乙乙乙乙乙---乙--乙',
  ],
  ['completely deleted', daily, [remove('2024-02-26', true)], '--------------'],
  [
    'ends before its next day, after its only one was deleted',
    plan({ repeatType: 2, repeatTime: '4' }),
    [remove('2024-02-28'), change('future', '2024-02-29', { endDate: '2024-03-03' })],
    '--------------',
  ],
  [
    'once, moved to a day that was deleted',
    daily,
    [remove('2024-03-02'), change('all', '', { repeatType: 0, startDate: '2024-03-02' })],
    '----甲---------',
  ],
  [
    'once: if its day is deleted, nothing is left',
    plan({ repeatType: 0, endDate: '2020-01-01' }),
    [remove('2024-02-26')],
    '--------------',
  ],
])('%s', (_title, plan, changes, days) => {
  const after = changes.reduce<Planned | undefined>((plan, change) => plan && change(plan), plan)
  expect(shown(after)).toBe(days)
  // Searching only the days of `spanOf` must find everything.
  const { firstDay, lastDay } = after ? spanOf(after) : { firstDay: '9', lastDay: '' }
  for (const day of daysFrom('2024-02-20', 30))
    if (after && occurrenceOn(after, day)) expect(day >= firstDay && day <= lastDay, day).toBe(true)
})

const at = (startTime: string, duration: number, more: Partial<Version> = {}) => ({
  startTime: `${startTime}:00`,
  endTime: `${addMinutes(startTime, duration)}:00`,
  duration,
  ...more,
})
/**
 * It starts at eight for an hour. Only on Thursday it starts at six in the evening for half an hour. From Saturday on it starts
 * at nine.
 */
const varied: Change[] = [change('one', '2024-02-29', at('18:00', 30)), change('future', '2024-03-02', at('09:00', 60))]

test.each<[string, Change[], string]>([
  ['nothing', [], '甲8+60 甲8+60 甲18+30 甲8+60 甲9+60'],
  ['the name, on the day that is different', [change('all', '2024-02-29', { name: '乙' })], '乙8+60 乙8+60 乙18+30 乙8+60 乙9+60'],
  [
    'the name, with all values in the request',
    [change('all', '2024-02-29', at('18:00', 30, { name: '乙' }))],
    '乙8+60 乙8+60 乙18+30 乙8+60 乙9+60',
  ],
  ['the name, from a day on', [change('future', '2024-02-28', { name: '乙' })], '甲8+60 乙8+60 乙18+30 乙8+60 乙9+60'],
  [
    'the start, to an earlier time, and each day keeps its duration',
    [change('all', '2024-02-27', at('06:00', 60))],
    '甲6+60 甲6+60 甲6+30 甲6+60 甲6+60',
  ],
  [
    'the duration, to a longer one, and each day keeps its start',
    [change('all', '2024-02-27', at('08:00', 90))],
    '甲8+90 甲8+90 甲18+90 甲8+90 甲9+90',
  ],
  ['the duration, up to the end of the day', [change('all', '2024-02-27', at('08:00', 480))], '甲8+480 甲8+480 甲18+359 甲8+480 甲9+480'],
  [
    'the name, and back again',
    [change('all', '2024-02-27', { name: '乙' }), change('all', '2024-03-02', { name: '甲' })],
    '甲8+60 甲8+60 甲18+30 甲8+60 甲9+60',
  ],
  [
    'the name, after later days were deleted',
    [
      remove('2024-03-01', true),
      change('future', '2024-02-28', { name: '乙' }),
      change('all', '2024-02-27', { repeatType: 2, repeatTime: '3,5,6' }),
    ],
    '甲8+60 - 乙18+30 - -',
  ],
  ['a single day, from now on', [change('all', '2024-02-29', { repeatType: 0, startDate: '2024-02-29' })], '- - 甲18+30 - -'],
])('a schedule with different days, after a change of %s', (_title, changes, expected) => {
  const after = [...varied, ...changes].reduce<Planned | undefined>((plan, change) => plan && change(plan), daily)!
  const days = daysFrom('2024-02-27', 5).map((day) => {
    const item = occurrenceOn(after, day)
    return item ? `${item.name}${parseInt(item.startTime)}+${item.duration}` : '-'
  })
  expect(days.join(' ')).toBe(expected)
})

test('changed pictures and parts are the same on all days, and each day keeps the others', () => {
  const parts = (names: string) => JSON.stringify([...names].map((name) => ({ name })))
  const base = changed(plan({ images: 'a', subInfo: parts('甲乙') }), 'one', '2024-02-28', { images: 'a,x', subInfo: parts('甲乙伞') })!
  const shown = (values: Partial<Version>) => {
    const after = changed(base, 'all', '2024-02-27', values)!
    return ['2024-02-27', '2024-02-28'].map((day) => {
      const { images, subInfo } = occurrenceOn(after, day)!
      return `${images} ${partsOn({ subInfo })
        .map(({ name }) => name)
        .join('')}`
    })
  }
  expect(shown({ name: '乙' })).toEqual(['a 甲乙', 'a,x 甲乙伞'])
  expect(shown({ images: 'b' })).toEqual(['b 甲乙', 'b 甲乙伞'])
  expect(shown({ subInfo: parts('甲丙') })).toEqual(['a 甲丙', 'a,x 甲丙'])
})

test('a year later, everything is as it was last changed', () => {
  const later = changed(daily, 'future', '2024-03-01', { ...rename('乙'), repeatType: 3, repeatTime: '29,31' })!
  expect(nextOccurrence(later, '2025-02-01')).toBe('2025-03-29')
  expect(nextOccurrence(later, '2028-02-01')).toBe('2028-02-29')
  // Another device has moved it to other days in the meantime, so the day that the user meant is gone.
  expect(changed(weekly, 'one', '2024-02-29', rename('乙'))).toBeUndefined()
})

test('ticks belong to ids or positions, and the schedule decides the number and names of its parts', () => {
  const subInfo = '[{"name":"甲"},{"name":"乙"},{"name":"丙"}]'
  expect(withTick({ subInfo, scheduleLog: null }, 1, 1)).toBe('[{"name":"甲"},{"name":"乙","status":1},{"name":"丙"}]')
  const older = { subInfo: '[{"name":"旧","status":1},{"name":"乙","status":0}]' }
  expect(partsOn({ subInfo, scheduleLog: older })).toEqual([{ name: '甲', status: 1 }, { name: '乙', status: 0 }, { name: '丙' }])
  expect(partsOn({ subInfo: '[{"name":"甲"}]', scheduleLog: older })).toEqual([{ name: '甲', status: 1 }])
  expect(partsOn({ subInfo: '', scheduleLog: older })).toEqual([])

  // A part with an id keeps its tick under another name, and leaves those of deleted parts alone, unless it is one of them again.
  const [renamed, added, again] = ['[{"id":"a","name":"新"}]', '[{"id":"b","name":"新"}]', '[{"id":"b","name":"旧"}]']
  const scheduleLog = { subInfo: '[{"id":"a","name":"旧","status":1}]' }
  expect([renamed, added, again].map((subInfo) => partsOn({ subInfo, scheduleLog })[0]!.status)).toEqual([1, undefined, 1])
})

test.each([
  // the ticked parts (capitals), the current parts, what is shown
  ['Abc', 'bc', 'bc'],
  ['aBc', 'bc', 'Bc'],
  ['aBc', 'axc', 'aXc'],
  ['aA', 'aa', 'aA'],
  ['Ab', 'xab', 'xAb'],
])('ticks %s on the parts %s show as %s', (ticked, planned, shown) => {
  const log = [...ticked].map((name) => ({ name: name.toLowerCase(), status: +(name < 'a') }))
  const subInfo = JSON.stringify([...planned].map((name) => ({ name })))
  const parts = partsOn({ subInfo, scheduleLog: { subInfo: JSON.stringify(log) } })
  expect(parts.map(({ name, status }) => (status ? name.toUpperCase() : name)).join('')).toBe(shown)
})
