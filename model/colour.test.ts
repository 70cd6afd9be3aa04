import { expect, test } from 'vitest'
import { lightenColor } from './colour'

test.each([
  ['#FF9500', 15, '#ffbb26'],
  ['#FF9500', 10, '#ffaf1a'],
  ['#01C17D', 15, '#27e7a3'],
  ['#zz0000', 15, '#ffffff'],
])('%s lighter by %i percent', (colour, percent, lighter) => expect(lightenColor(colour, percent)).toBe(lighter))
