import { nextTick, shallowRef } from 'vue'
import { expect, test, vi } from 'vitest'
import { useMade } from './useMade'

const shows: (() => void)[] = []
vi.mock('./useScreen', () => ({ useScreen: () => ({ onShow: (hook: () => void) => shows.push(hook) }) }))

test('of several records that are created in a row, each is chosen, even if the list is loaded again in between', async () => {
  const rows = shallowRef([{ id: 1 }])
  const chosen: number[] = []
  const awaitMade = useMade(
    () => rows.value,
    ({ id }) => chosen.push(id),
  )
  for (const id of [2, 3]) {
    awaitMade()
    // The choice of the previous record has been saved.
    rows.value = [...rows.value]
    await nextTick()
    rows.value = [...rows.value, { id }]
    shows.forEach((show) => show())
  }
  expect(chosen).toEqual([2, 3])
})
