import { addDays, dayOf } from '../../model/day'
import { type Operation, type OperationName, operations } from '../../model/operations'
import type { House } from '../call'
import { run } from '../operations'
import { issueToken } from '../signIn'
import { bills } from './bills'
import { links } from './links'
import { matters } from './matters'

export interface Demo {
  /** Calls an operation as the demo user; answers its data. */
  call<T = number>(operation: OperationName, data: object): Promise<T>
  /** The day so many days before today; later when negative. */
  day(ago: number): string
}

/** A month of records, one function a record book. */
const books: ((demo: Demo) => Promise<void>)[] = [bills, links, matters]

export async function fillDemo(house: House, user: number) {
  const today = dayOf(house.clock())
  const token = issueToken(house.store, user, house.clock())
  const demo: Demo = {
    day: (ago) => addDays(today, -ago),
    async call<T>(name: OperationName, data: object) {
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
      return JSON.parse((await run(house, operation, request)) as string).data as T
    },
  }
  for (const book of books) await book(demo)
}
