import { expect, test } from 'vitest'
import { type DurationForm, durationText } from './duration'

const SECONDS = [0, 7.9, 300, 3605, 25_500, 90_000]
const TEXTS: Record<DurationForm, string> = {
  clock: '00:00:00 00:00:07 00:05:00 01:00:05 07:05:00 25:00:00',
  minutes: '0分钟 0分钟 5分钟 1小时 7小时5分钟 25小时',
  shortMinutes: '0分 0分 5分 1小时 7小时5分 25小时',
  briefMinutes: '0分 0分 5分 1时 7时5分 25时',
  compactMinutes: '0分钟 0分钟 5分钟 1小时 7时5分 25小时',
  letters: '0m 0m 5m 1h 7h5m 25h',
  primes: "0' 0' 5' 1h 7h5' 25h",
  twoUnits: '0小时0分钟 7秒 5分钟0秒 1小时0分钟 7小时5分钟 25小时0分钟',
  seconds: '0秒 7秒 5分0秒 1小时0分5秒 7小时5分0秒 25小时0分0秒',
  paddedSeconds: '0秒 7秒 5分00秒 1时00分05秒 7时05分00秒 25时00分00秒',
  spareSeconds: '0秒 7秒 5分0秒 1小时5秒 7小时5分0秒 25小时0秒',
  withoutHours: '0分 7秒 5分0秒 60分5秒 425分0秒 1500分0秒',
}

test.each(Object.entries(TEXTS) as [DurationForm, string][])('%s: %s', (form, texts) => {
  expect(SECONDS.map((seconds) => durationText(seconds, form)).join(' ')).toBe(texts)
  for (const nothing of [null, NaN, -5]) expect(durationText(nothing, form)).toBe(texts.split(' ')[0])
})
