import { expect, test, vi } from 'vitest'
import { quadrantSnapshot } from './fourQuadrantWidget'

vi.mock('@/shell/system', () => ({}))
vi.mock('@/shell/clock', () => ({ clock: { today: () => '2026-03-14' } }))

test('the widget gets the open matters', () => {
  const snapshot = quadrantSnapshot([
    { id: 1, title: '报税', typeId: 2, startTime: '2026-03-20 09:30:00', warnTime: '09:30:00' },
    { id: 2, isComplete: 1 },
  ])
  expect(snapshot).toEqual({ date: '2026-03-14', items: [{ id: 1, title: '报税', typeId: 2, date: '2026-03-20', time: '09:30' }] })
})
