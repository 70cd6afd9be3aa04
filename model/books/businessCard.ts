import { type RecordOf, flag, recordKind, text } from '../fields'
import { groupBy } from '../group'
import { searchFor } from '../search'

const [LONGEST_NAME, LONGEST_PHONE] = [500, 5000]

/** A contact in the cloud. A backup may have longer names and more numbers than the editor accepts. */
export const card = recordKind('card', {
  name: text(LONGEST_NAME, '姓名'),
  /** The numbers are joined by ";". */
  phone: text(LONGEST_PHONE, '电话'),
  email: text(32, '邮箱'),
  address: text(32, '地址'),
  remark: text(50, '备注'),
  isTop: flag('置顶'),
})

export type Contact = Pick<RecordOf<typeof card>, 'name' | 'phone'>

export const numbersOf = (phone: string) => phone.split(';').filter((number) => number.trim())
export const formatPhone = (number: string) => number.replace(/^(\d{3})(\d{4})(\d{4})$/, '$1 $2 $3')
export const firstNumber = ({ phone }: Contact) => formatPhone(phone.split(';')[0]!)
export const getAvatarText = (name: string) => [...name.trim()][0] ?? '#'

/** Invisible marks for the direction of writing. Phones copy them along with a number, but can't dial them. */
const INVISIBLE = /\p{Cf}/gu

/** Address books add dashes and brackets to numbers. */
const plain = (text: string) => text.replace(INVISIBLE, '').replace(/[-()]/g, '')

/** Cuts a contact down to what the cloud can store, so that one huge entry doesn't prevent the backup of a whole address book. */
export function storable({ name, phone }: Contact): Contact {
  const numbers = phone.replace(INVISIBLE, '')
  return {
    name: [...name].slice(0, LONGEST_NAME).join(''),
    phone: numbers.length > LONGEST_PHONE ? numbers.slice(0, Math.max(0, numbers.lastIndexOf(';', LONGEST_PHONE))) : numbers,
  }
}

export const generateContactKey = ({ name, phone }: Contact) => `${name}_${phone}`.replace(/\s/g, '')

/** Keeps the first of contacts that are the same. */
export const distinct = <C extends Contact>(contacts: readonly C[]) =>
  [...groupBy(contacts, generateContactKey).values()].map(([first]) => first!)

/** One entry for each number of a person, together with the name. */
function entriesOf({ name, phone }: Contact): string[] {
  const numbers = numbersOf(plain(phone))
  return (numbers.length ? numbers : ['']).map((number) => generateContactKey({ name, phone: number }))
}

/**
 * The contacts that an address book lacks. A person is left out if it already has all of the person's numbers under that name, or
 * if the backup has the person twice and this is the entry with fewer numbers.
 */
export function missingFrom<C extends Contact>(present: readonly Contact[], contacts: readonly C[]): C[] {
  const known = new Set(present.flatMap(entriesOf))
  const missing = new Set<C>()
  for (const contact of [...contacts].sort((a, b) => numbersOf(b.phone).length - numbersOf(a.phone).length)) {
    const entries = entriesOf(contact)
    if (entries.every((entry) => known.has(entry))) continue
    missing.add(contact)
    for (const entry of entries) known.add(entry)
  }
  return contacts.filter((contact) => missing.has(contact))
}

/**
 * What a backup adds to the cloud and changes there. Contacts with the same name and a number in common are the same person, who
 * gets the new numbers. If the phone has two entries for somebody, the cloud keeps two as well.
 */
export function mergeBackup<C extends Contact>(cloud: readonly C[], sent: readonly Contact[]): { added: Contact[]; changed: C[] } {
  const identityOf = (contact: Contact) => entriesOf(contact).join()
  const stored = new Set(cloud.map(identityOf))
  const current = new Set(sent.map(identityOf))
  const earlier = cloud.filter((contact) => !current.has(identityOf(contact)))
  const earlierWith = groupBy(
    earlier.flatMap((contact) => entriesOf(contact).map((entry) => ({ entry, contact }))),
    ({ entry }) => entry,
  )
  const taken = new Set<C>()
  /** Finds somebody who has one of these entries. Each person is only found once. */
  function takeEarlier(entries: readonly string[]): C | undefined {
    for (const entry of entries) {
      const found = earlierWith.get(entry) ?? []
      while (found.length) {
        const { contact } = found.pop()!
        if (taken.has(contact)) continue
        taken.add(contact)
        return contact
      }
    }
    return undefined
  }

  const added: Contact[] = []
  const changed: C[] = []
  for (const contact of sent) {
    if (stored.has(identityOf(contact))) continue
    const entries = entriesOf(contact)
    const before = takeEarlier(entries)
    if (!before) {
      added.push(contact)
      continue
    }
    const known = new Set(entriesOf(before))
    if (entries.every((entry) => known.has(entry))) continue
    const sentEntries = new Set(entries)
    const others = numbersOf(before.phone).filter((phone) => !sentEntries.has(entriesOf({ ...before, phone })[0]!))
    changed.push({ ...before, phone: storable({ ...contact, phone: [contact.phone, ...others].join(';') }).phone })
  }
  return { added, changed }
}

export const isRestorable = ({ name, phone }: Contact) => !!name.trim() && numbersOf(phone).length > 0

export function syncStatus(phone: number, cloud: number) {
  if (phone > 0 && cloud >= phone) return { mark: '✓', label: '已同步' }
  return cloud > phone ? { mark: `+${cloud - phone}`, label: '云端较新' } : { mark: `${phone - cloud}`, label: '待备份' }
}

const LETTERS = 'ABCDEFGHJKLMNOPQRSTWXYZ'
/** The first character of each of these letters, in the order of pinyin. */
const BORDERS = [...'吖八嚓哒妸发旮哈讥咔垃呣拏噢妑七呥扨它穵夕丫帀']
/** Surnames that aren't pronounced like the word, each with its letter. */
const SURNAMES = '曾Z 单S 解X 区O 仇Q 查Z 覃Q 翟Z 朴P 乐Y 缪M 盖G 沈S 种C 折S 秘B 繁P 万俟M 尉迟Y 长孙Z'.split(' ')

let collator: Intl.Collator | undefined
const inPinyin = (a: string, b: string) => (collator ??= new Intl.Collator('zh-Hans-CN-u-co-pinyin', { numeric: true })).compare(a, b)

/** Sorted as in an address book, with the pinned ones first. */
export const inOrder = <C extends Contact & { isTop: number }>(contacts: readonly C[]) =>
  [...contacts].sort((a, b) => b.isTop - a.isTop || inPinyin(a.name, b.name))

/** The letter under which a name is listed. */
export function initialOf(name: string): string {
  const char = name[0] ?? ''
  if (/[a-z]/i.test(char)) return char.toUpperCase()
  if (!/[\u4e00-\u9fa5]/.test(char)) return '#'
  const known = SURNAMES.find((entry) => name.startsWith(entry.slice(0, -1)))
  if (known) return known.at(-1)!
  return LETTERS[BORDERS.findLastIndex((border) => inPinyin(border, char) <= 0)] ?? 'A'
}

export interface LetterGroup<C> {
  initial: string
  data: C[]
}

/** Groups the contacts from A to Z, and then "#". Within a group they keep their order. */
export function sortContacts<C extends Contact>(contacts: readonly C[]): LetterGroup<C>[] {
  const groups = groupBy(contacts, ({ name, phone }) => initialOf(name || phone))
  const all = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ#'].map((initial) => ({ initial, data: groups.get(initial) ?? [] }))
  return all.filter(({ data }) => data.length)
}

export function searchContacts<C extends Contact>(groups: readonly LetterGroup<C>[], search: string): LetterGroup<C>[] {
  const isFound = searchFor(plain(search))
  const matches = ({ name, phone }: C) => isFound(plain(name), plain(phone).replace(/\s/g, ''))
  return groups.map(({ initial, data }) => ({ initial, data: data.filter(matches) })).filter(({ data }) => data.length)
}

declare module '../kinds' {
  interface Requests {
    batchAddCard: readonly Contact[]
    batchDeleteCard: { ids: readonly Id[] }
  }
  interface Answers {
    /** The number of new contacts. */
    batchAddCard: number
  }
}
