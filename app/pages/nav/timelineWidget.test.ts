import { expect, test, vi } from 'vitest'
import { timelineSnapshot } from './timelineWidget'

vi.mock('@/shell/system', () => ({ system: { platform: 'ios' } }))

const user = { id: 7, accessToken: 'abc' }
const day = '2026-03-14'

test('the widget gets a schedule with only a name, and one that is done', () => {
  const snapshot = timelineSnapshot(
    [
      { id: 1 },
      {
        id: 2,
        name: '跑步',
        startTime: '08:30:00',
        endTime: '09:00:00',
        duration: 30,
        color: '#7A9A7C',
        scheduleLog: { id: 5, status: '1' } as never,
      },
    ],
    day,
    user,
  )
  const items = [
    {
      id: 1,
      name: '',
      startTime: '',
      endTime: '',
      duration: 0,
      color: '#9BB59D',
      isCompleted: false,
      scheduleLogId: null,
      userId: 7,
      scheduleDate: day,
    },
    {
      id: 2,
      name: '跑步',
      startTime: '08:30',
      endTime: '09:00',
      duration: 30,
      color: '#7A9A7C',
      isCompleted: true,
      scheduleLogId: 5,
      userId: 7,
      scheduleDate: day,
    },
  ]
  expect(snapshot).toEqual({ date: day, items })
})
