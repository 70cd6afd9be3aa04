import { expect, test } from 'vitest'
import { adjustColor, colourNames, contrast, darkenColor, groundOf, inkOn, isDark, lightInk, lightenColor, standingOut } from './colour'

test('text is only light on a dark background', () => {
  const papers = ['#FFFFFF', '#F3F5F4', '#EEF5EE', '#FFF8E7', '#FAF0F2', '#EEF4FA', '#2C302E', 'red', '']
  expect(papers.filter(isDark)).toEqual(['#2C302E'])
})

test('for every record colour, white text can be read on it, and its marks can be seen on every card', () => {
  expect([contrast('#FFFFFF', '#000000').toFixed(1), contrast('#777777', '#FFFFFF').toFixed(2)]).toEqual(['21.0', '4.48'])
  const steps = [0, 51, 102, 153, 204, 255].map((step) => step.toString(16).padStart(2, '0'))
  const colours = steps.flatMap((red) => steps.flatMap((green) => steps.map((blue) => `#${red}${green}${blue}`)))
  const faint = colours.filter(
    (colour) =>
      contrast('#FFFFFF', groundOf(colour)) < 4.5 ||
      contrast(inkOn(colour), colour) < 3 ||
      ['#FFFFFF', '#353836'].some(
        (card) => contrast(standingOut(colour, card, 3), card) < 3 || contrast(standingOut(colour, card), card) < 4.5,
      ),
  )
  expect(faint).toEqual([])
  expect(groundOf('#1F6FB2')).toBe('#1F6FB2')
})

test('a darkened colour keeps its hue, however pale it was, and only yellow becomes amber', () => {
  const pale = ['#F8BCB1', '#FBD37B', '#F4E764', '#98D9A8', '#C2E5EB', '#7AB7EE', '#C9A8E2', '#EFEFEF']
  expect(pale.flatMap((colour) => colourNames([groundOf(colour)]))).toEqual(['红', '深橙', '深橙', '深绿', '深青', '蓝', '紫', '灰'])
})

test.each([
  ['#A8C8B0', '#ceeed6'],
  ['#FFFFFF', '#ffffff'],
  ['#2C302E', '#525654'],
  ['none', 'none'],
])('%s, 15 lighter: %s', (colour, lighter) => expect(adjustColor(colour, 15)).toBe(lighter))

test('every text colour can be read on a dark background, and stronger ones stay stronger', () => {
  const inks = ['#000000', '#333333', '#666666', '#888888'].map(lightInk)
  expect(inks).toEqual(['#f0f0f0', '#d6d6d6', '#bdbdbd', '#acacac'])
  expect(['#fd3136', '#5677fc'].map(lightInk)).toEqual(['#fd4b50', '#5677fc'])
})

test.each([
  ['#FF9500', 15, '#ffbb26', '#d96f00'],
  ['#FF9500', 10, '#ffaf1a', '#e57b00'],
  ['#B8A9C9', 15, '#decfef', '#9283a3'],
  ['#zz0000', 15, '#ffffff', '#000000'],
])('%s lighter and darker by %i percent', (colour, percent, lighter, darker) => {
  expect([lightenColor(colour, percent), darkenColor(colour, percent)]).toEqual([lighter, darker])
})
