import { addDays, dayOf } from '../../model/day'
import type { Answer, RequestOf } from '../../model/kinds'
import { type Operation, type OperationName, operations } from '../../model/operations'
import { FileReply } from '../call'
import type { House } from '../house'
import { run, textOf } from '../operations'
import { issueToken } from '../account/signIn'

export interface Demo {
  /** Calls an operation as the demo user, today or a number of days ago. Returns its data. */
  call<N extends OperationName>(operation: N, data: RequestOf<N>, ago?: number): Promise<Answer<N>>
  /** The day that was this many days ago. A negative number is in the future. */
  day(ago: number): string
  /** How far back the records go: a month for the demo account, ten years for the benchmark. */
  days: number
}

export async function fillDemo(house: House, user: number, { days = 30, books = house.books } = {}) {
  const today = dayOf(house.clock())
  const token = issueToken(house.store, user, house.clock())
  const demo: Demo = {
    days,
    day: (ago) => addDays(today, -ago),
    async call(name, data, ago = 0) {
      const operation: Operation = operations[name]
      const { id } = data as { id?: number }
      const request = {
        token,
        requestId: undefined,
        address: '',
        id: operation.withId ? String(id) : undefined,
        query: { ...(data as object) },
        body: data,
      }
      const then = new Date(+house.clock() - ago * 86_400_000)
      const answer = await run({ ...house, clock: () => then }, operation, request)
      return answer instanceof FileReply ? undefined : JSON.parse(await textOf(answer)).data
    },
  }
  for (const book of books) await book.demo?.(demo)
}
