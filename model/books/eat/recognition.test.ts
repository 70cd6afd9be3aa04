import { expect, test } from 'vitest'
import { normalizeRecognitionResult } from './recognition'

test.each<[string, unknown, number | null]>([
  ['a total of nothing', { totalCalories: 0, foods: [{ calories: 50 }] }, 0],
  ['a total as text', { totalCalories: ' 523.46 ' }, 523.46],
  ['the foods without a total', { totalCalories: null, foods: [{ calories: 120 }, { calories: '80.25' }, { calories: -5 }] }, 200.25],
  ['those of the foods instead of a negative total', { totalCalories: -1, foods: [{ calories: 0.1 }, { calories: 0.2 }] }, 0.3],
  ['a figure after its word', { result: '2碗面，热量约 350 千卡' }, 350],
  ['a figure before its unit', { result: '2碗面 410.5大卡' }, 410.5],
  ['a known name, before any others', { count: 2, kcal: '90' }, 90],
  ['JSON in a text in a list', [{ text: '{"heat":"77"}' }], 77],
  ['none if they are nested too deeply', [[[[[[[1]]]]]]], null],
  ['not the confidence', { foods: [], totalCalories: null, summary: '没有食物', confidence: 0.9 }, null],
  ['none in a plain text', '热量 350 千卡', null],
])('the calories are %s', (_what, data, total) => {
  expect(normalizeRecognitionResult(data).totalCalories).toBe(total)
})

test('missing values of a food are filled in', () => {
  expect(normalizeRecognitionResult({ foods: [null, { name: '米饭', portion: 1, calories: '很多' }], confidence: '高' })).toMatchObject({
    foods: [
      { name: '未知食物', portion: '', calories: 0 },
      { name: '米饭', portion: '1', calories: 0 },
    ],
    summary: '',
    confidence: 0,
  })
})
