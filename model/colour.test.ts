import { expect, test } from 'vitest'
import { adjustColor, isDark, lightInk, lightenColor } from './colour'

test('text is light on dark paper only', () => {
  const papers = ['#FFFFFF', '#F3F5F4', '#EEF5EE', '#FFF8E7', '#FAF0F2', '#EEF4FA', '#2C302E', 'red', '']
  expect(papers.filter(isDark)).toEqual(['#2C302E'])
})

test.each([
  ['#A8C8B0', '#ceeed6'],
  ['#FFFFFF', '#ffffff'],
  ['#2C302E', '#525654'],
  ['none', 'none'],
])('%s, 15 lighter: %s', (colour, lighter) => expect(adjustColor(colour, 15)).toBe(lighter))

test('every text colour can be read on the dark paper, and keeps its order of strength', () => {
  const inks = ['#000000', '#333333', '#666666', '#888888'].map(lightInk)
  expect(inks).toEqual(['#f0f0f0', '#d6d6d6', '#bdbdbd', '#acacac'])
  expect(['#fd3136', '#5677fc'].map(lightInk)).toEqual(['#fd4b50', '#5677fc'])
})

test.each([
  ['#FF9500', 15, '#ffbb26'],
  ['#FF9500', 10, '#ffaf1a'],
  ['#01C17D', 15, '#27e7a3'],
  ['#zz0000', 15, '#ffffff'],
])('%s lighter by %i percent', (colour, percent, lighter) => expect(lightenColor(colour, percent)).toBe(lighter))
