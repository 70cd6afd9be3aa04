import type { Call } from './call'
import type { House } from './house'
import type { Demo } from './demo'
import type { PhoneDemo } from './demo/phone'
import type { Kind } from './ownedKind'
import type { Store } from './store'

/** What a record book brings to the server. One that lives on the phone brings only its manual and `phoneDemo`. */
export interface Book {
  // oxlint-disable-next-line typescript/no-explicit-any
  kinds?: readonly Kind<any>[]
  /** Puts the rows in place that every database holds, with fixed ids. Runs at each start, so it may be changed and extended. */
  seed?(house: House): void
  /**
   * Bring what earlier versions wrote into today's form, so that nothing else needs to know of it. Each runs once, when
   * the server first starts with it, and is remembered by its name. A column that no field declares any more can be read (see `earlierColumns.ts`).
   */
  migrations?: Record<string, (store: Store) => void>
  /** Before an account's rows are deleted with it: ends what ties the rows of other accounts to it. */
  release?(call: Call): void
  /** Believable records for the demo account. */
  demo?(demo: Demo): Promise<void>
  /** The same, of a book that lives on the phone. */
  phoneDemo?: PhoneDemo
  /** Its page of the user manual. Plain HTML: short paragraphs, an ordered list for what is done step by step. */
  manual?: string
}
