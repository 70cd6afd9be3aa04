import type { Call } from './call'
import type { House } from './house'
import type { Demo } from './demo'
import type { PhoneDemo } from './demo/phone'
import type { Kind } from './ownedKind'
import type { Store } from './store'

/** What a record book adds to the server. A book that is stored on the phone only has its manual and `phoneDemo`. */
export interface Book {
  // oxlint-disable-next-line typescript/no-explicit-any
  kinds?: readonly Kind<any>[]
  /** Writes the rows with fixed ids that every database needs. It runs at each start, so it may be changed and extended. */
  seed?(house: House): void
  /**
   * Convert what earlier versions have stored, so that no other code needs to know about it. Each one runs once, at the first
   * start with it, and is remembered by its name. It can also read the columns that no field declares any more (see
   * `earlierColumns.ts`).
   */
  migrations?: Record<string, (store: Store) => void>
  /** Called before the rows of an account are deleted with it. Removes the account's connections to the rows of other accounts. */
  release?(call: Call): void
  /** Creates realistic records for the demo account. */
  demo?(demo: Demo): Promise<void>
  /** The same for a book that is stored on the phone. */
  phoneDemo?: PhoneDemo
  /** Its page of the user manual, in plain HTML. Use short paragraphs, and an ordered list for steps. */
  manual?: string
}
