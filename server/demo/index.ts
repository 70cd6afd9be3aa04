import { addDays, dayOf } from '../../model/day'
import { type Operation, type OperationName, operations } from '../../model/operations'
import type { House } from '../call'
import { run } from '../operations'
import { issueToken } from '../account/signIn'
import { assets } from '../books/asset/demo'
import { bills } from '../books/bill/demo'
import { diaries } from '../books/diary/demo'
import { links } from '../books/website/demo'
import { matters } from '../books/tarbar/matterDemo'
import { memos } from '../books/memo/demo'
import { schedules } from '../books/tarbar/scheduleDemo'

export interface Demo {
  /** Calls an operation as the demo user, today or so many days ago; answers its data. */
  call<T = number>(operation: OperationName, data: object, ago?: number): Promise<T>
  /** The day so many days before today; later when negative. */
  day(ago: number): string
}

/** A month of records, one function a record book. */
const books: ((demo: Demo) => Promise<void>)[] = [assets, bills, diaries, links, matters, memos, schedules]

export async function fillDemo(house: House, user: number) {
  const today = dayOf(house.clock())
  const token = issueToken(house.store, user, house.clock())
  const demo: Demo = {
    day: (ago) => addDays(today, -ago),
    async call<T>(name: OperationName, data: object, ago = 0) {
      const operation: Operation = operations[name]
      const { id } = data as { id?: number }
      const request = {
        token,
        requestId: undefined,
        address: '',
        id: operation.withId ? String(id) : undefined,
        query: { ...data },
        body: data,
      }
      const then = new Date(+house.clock() - ago * 86_400_000)
      return JSON.parse((await run({ ...house, clock: () => then }, operation, request)) as string).data as T
    },
  }
  for (const book of books) await book(demo)
}
