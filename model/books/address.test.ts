import { expect, test } from 'vitest'
import { mapLink, readPoint } from './address'

test.each([
  ['30.25, 120.15', { latitude: 30.25, longitude: 120.15 }],
  [' -33.8，151.2 ', { latitude: -33.8, longitude: 151.2 }],
  ['120.15, 30.25', undefined],
  ['30.25,', undefined],
  ['西湖 断桥', undefined],
])('typed coordinates: %s', (typed, point) => expect(readPoint(typed)).toEqual(point))

test("each phone's map gets the place in its own system, with the complete name", () => {
  const place = { selectedLocation: 'A&B (东)', latitude: 30.247678, longitude: 120.154707 }
  expect(mapLink(place, 'ios')).toBe('maps://?ll=30.247678,120.154707&q=A%26B%20%28%E4%B8%9C%29')
  expect(mapLink(place, 'android')).toBe('geo:30.25,120.15?q=30.25,120.15(A%26B%20%28%E4%B8%9C%29)')
  expect(mapLink({ selectedLocation: 'P', latitude: 48.85, longitude: 2.35 }, 'android')).toBe('geo:48.85,2.35?q=48.85,2.35(P)')
})
