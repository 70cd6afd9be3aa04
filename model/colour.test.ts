import { expect, test } from 'vitest'
import { adjustColor, contrast, groundOf, inkOn, isDark, lightInk, standingOut } from './colour'

test('text is light on dark paper only', () => {
  const papers = ['#FFFFFF', '#F3F5F4', '#EEF5EE', '#FFF8E7', '#FAF0F2', '#EEF4FA', '#2C302E', 'red', '']
  expect(papers.filter(isDark)).toEqual(['#2C302E'])
})

test('whatever colour a record has, its name can be read on it, and its marks show on every card', () => {
  expect([contrast('#FFFFFF', '#000000').toFixed(1), contrast('#777777', '#FFFFFF').toFixed(2)]).toEqual(['21.0', '4.48'])
  const steps = [0, 51, 102, 153, 204, 255].map((step) => step.toString(16).padStart(2, '0'))
  const colours = steps.flatMap((red) => steps.flatMap((green) => steps.map((blue) => `#${red}${green}${blue}`)))
  const faint = colours.filter(
    (colour) =>
      contrast(inkOn(groundOf(colour)), groundOf(colour)) < 4.5 ||
      ['#FFFFFF', '#353836'].some(
        (card) => contrast(standingOut(colour, card, 3), card) < 3 || contrast(standingOut(colour, card), card) < 4.5,
      ),
  )
  expect(faint).toEqual([])
  // What is deep or pale enough stays as the user chose it.
  expect(['#FFE451', '#1F6FB2'].map(groundOf)).toEqual(['#FFE451', '#1F6FB2'])
})

test.each([
  ['#A8C8B0', '#ceeed6'],
  ['#FF9500', '#ffbb26'],
  ['#01C17D', '#27e7a3'],
  ['#FFFFFF', '#ffffff'],
  ['#2C302E', '#525654'],
  ['none', 'none'],
])('%s, 15 lighter: %s', (colour, lighter) => expect(adjustColor(colour, 15)).toBe(lighter))

test('every text colour can be read on the dark paper, and keeps its order of strength', () => {
  const inks = ['#000000', '#333333', '#666666', '#888888'].map(lightInk)
  expect(inks).toEqual(['#f0f0f0', '#d6d6d6', '#bdbdbd', '#acacac'])
  expect(['#fd3136', '#5677fc'].map(lightInk)).toEqual(['#fd4b50', '#5677fc'])
})
