import { expect, test } from 'vitest'
import { newItem } from './canvasItems'

test.each([
  [400, 200, 100, 50],
  [20, 40, 50, 100],
])('a picture of %i by %i gets a size of %i by %i on the canvas', (width, height, w, h) => {
  expect(newItem('a.png', { width, height }, 0)).toMatchObject({ w, h })
})
