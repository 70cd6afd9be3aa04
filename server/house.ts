import type { Kinds } from '../model/kinds'
import type { Mailer } from './account/mailer'
import type { Provider } from './account/provider'
import type { Book } from './book'
import type { Kind } from './ownedKind'
import type { Seal } from './seal'
import type { Settings } from './settings'
import type { Store } from './store'

/** What the whole server shares. Tests replace the clock, the mailer and the providers. */
export interface House {
  store: Store
  seal: Seal
  settings: Settings
  clock: () => Date
  mailer: Mailer
  providers: { qq: Provider; wx: Provider }
  kind<K extends keyof Kinds>(name: K): Kind<Kinds[K]>
  kinds: readonly Kind[]
  books: readonly Book[]
}
