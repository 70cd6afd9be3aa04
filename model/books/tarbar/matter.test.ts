import { describe, expect, test } from 'vitest'
import { daysFrom } from '../../day'
import { type Matter, type MatterRepeat, fallsOn, lacksDays } from './matter'

const rule = (type: number, days: object = {}) => ({ type, ...days }) as MatterRepeat

describe('the days of a matter', () => {
  test.each<[string, Partial<Matter>, string[]]>([
    ['its day', { matterRepeat: rule(0) }, ['02-26']],
    ['each day of its range', { matterRepeat: null, endTime: '2028-02-28' }, ['02-26', '02-27', '02-28']],
    ['its day, if the end is before it', { matterRepeat: rule(0), endTime: '2028-01-01' }, ['02-26']],
    ['every day until its end', { matterRepeat: rule(1), endTime: '2028-02-27' }, ['02-26', '02-27']],
    ['weekdays, where 1 is Sunday', { matterRepeat: rule(2, { repeatWeeks: '2,1' }) }, ['02-27', '02-28']],
    ['days of the month', { matterRepeat: rule(3, { repeatMonths: '1,29' }) }, ['02-29', '03-01']],
    ['dates of the year, in either format', { matterRepeat: rule(4, { repeatYear: '2-29,03-01' }) }, ['02-29', '03-01']],
    ['the days of an old record', { matterRepeat: rule(2, { repeat_weeks: '3' }) }, ['02-29']],
    [
      'the rule that each day had',
      {
        matterRepeat: rule(2, { repeatWeeks: '4' }),
        versions: [
          { from: '2028-02-20', matterRepeat: rule(1) },
          { from: '2028-02-28', matterRepeat: rule(2, { repeatWeeks: '4' }) },
        ],
      },
      ['02-26', '02-27', '03-01'],
    ],
    ['no day after it was completed', { matterRepeat: rule(1), isComplete: 1, completeTime: '2028-02-27 08:00:00' }, ['02-26', '02-27']],
  ])('%s', (_title, values, days) => {
    const versions = [{ from: '2028-02-20', matterRepeat: values.matterRepeat! }]
    const matter = { startTime: '2028-02-26 09:30:00', endTime: '', isComplete: 0, completeTime: '', versions, ...values } as Matter
    expect(
      daysFrom('2028-02-24', 7)
        .filter((day) => fallsOn(matter, day))
        .map((day) => day.slice(5)),
    ).toEqual(days)
  })
})

test('a rule for chosen days needs at least one', () => {
  expect(
    [rule(0), rule(1), rule(2, { repeatWeeks: '' }), rule(3, { repeatMonths: '1' }), rule(4, { repeatYear: '' })].map(lacksDays),
  ).toEqual([false, false, true, false, true])
})
