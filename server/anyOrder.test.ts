import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OperationName } from '../model/operations'
import { type TestHouse, openTestHouse } from './testHouse'

/*
 * The same facts entered in any order end in the same state, and what is done and undone again ends where it began.
 * A book whose totals and states follow from its entries has a story here: its facts, and what the user sees of them.
 */

type Ask = (name: OperationName, data?: object, id?: number) => Promise<any>
interface Story {
  /** What stands before the facts come; its answer is handed to the rest. */
  begin?: (ask: Ask) => Promise<any>
  /** Each enters one fact, at the moment at which the user learns of it, and answers how to take it back. */
  facts: ((ask: Ask, ground: any) => Promise<() => Promise<unknown>>)[]
  /** Without ids and times of writing: they may differ. */
  state: (ask: Ask, ground: any) => Promise<unknown>
}

const remove = (ask: Ask, name: OperationName, id: number) => () => ask(name, { id }, id)

const stories: Record<string, Story> = {
  'points of a child': {
    begin: async (ask) => {
      const pointsId = await ask('updateLeftScore', { name: '整理书桌', score: 2 })
      const eventsId = await ask('updateEvents', { name: '好习惯', pointsId: String(pointsId) })
      return { pointsId, eventsId, personId: await ask('updateLeftPerson', { name: '朵朵', eventsId }) }
    },
    facts: ['2026-03-09', '2026-03-11', '2026-03-12'].map((time, i) => async (ask, { personId, pointsId, eventsId }) => {
      const id = await ask('updateRecords', { eventsId, personId, pointsId, time, score: i === 1 ? -1 : 1 })
      return remove(ask, 'deleteRecords', id)
    }),
    state: (ask, { eventsId, personId }) => ask('eventsAppPointsCount', { eventsId, personId }),
  },
}

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

/** Draws alike each time, so that a fault comes again. */
function dice(seed: number) {
  let state = seed
  return (sides: number) => (state = (state * 48_271) % 2_147_483_647) % sides
}
function shuffled<T>(list: readonly T[], draw: (sides: number) => number): T[] {
  const left = [...list]
  return list.map(() => left.splice(draw(left.length), 1)[0]!)
}

async function tell({ begin, facts, state }: Story, draw: (sides: number) => number) {
  const { token } = t.account()
  const ask: Ask = async (name, data, id) => {
    const reply = await t.call(name, data, { token, ...(id && { id }) })
    if (reply.code !== 200) throw new Error(`${name} ${JSON.stringify(data)}: ${reply.msg}`)
    return reply.data
  }
  const ground = await begin?.(ask)
  const empty = await state(ask, ground)
  const undo: (() => Promise<unknown>)[] = []
  for (const fact of shuffled(facts, draw)) {
    // Now and then one is entered by mistake first, and taken back.
    if (!draw(3)) await (await fact(ask, ground))()
    undo.push(await fact(ask, ground))
  }
  const full = await state(ask, ground)
  for (const step of shuffled(undo, draw)) await step()
  return { empty, full, emptied: await state(ask, ground) }
}

test.each(Object.keys(stories))('%s: the order of entry leaves no trace, nor does what was taken back', async (name) => {
  const story = stories[name]!
  const first = await tell(story, (sides) => sides - 1)
  for (let seed = 1; seed <= 12; seed++) {
    const { empty, full, emptied } = await tell(story, dice(seed))
    expect(full, `facts in the order of seed ${seed}`).toEqual(first.full)
    expect(emptied, `facts taken back in the order of seed ${seed}`).toEqual(empty)
  }
})
