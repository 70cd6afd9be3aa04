import { type Contact, numbersOf } from '@model/books/businessCard'

/* Reads and writes names and numbers in vCard files. */

const [TAB, LF, CR, SPACE] = [9, 10, 13, 32]

/** The pictures make up most of an address book and aren't needed. */
function withoutPictures(bytes: Uint8Array): Uint8Array {
  const rest = new Uint8Array(bytes.length)
  let [size, isPicture] = [0, false]
  for (let start = 0, end = 0; start < bytes.length; start = end) {
    end = bytes.indexOf(LF, start) + 1 || bytes.length
    const isFolded = bytes[start] === SPACE || bytes[start] === TAB
    if (!isFolded) isPicture = /^photo[;:]/i.test(String.fromCharCode(...bytes.subarray(start, start + 6)))
    if (isPicture) continue
    rest.set(bytes.subarray(start, end), size)
    size += end - start
  }
  return rest.subarray(0, size)
}

/**
 * Long lines are broken after a number of bytes, even in the middle of a character. These breaks have to be removed before the
 * bytes are read as text.
 */
function withWholeCharacters(bytes: Uint8Array): Uint8Array {
  const whole = new Uint8Array(bytes.length)
  let size = 0
  for (const byte of bytes) {
    if (byte > 127 && (whole[size - 1] === SPACE || whole[size - 1] === TAB)) {
      if (whole[size - 2] === LF) size -= whole[size - 3] === CR ? 3 : 2
      else if (whole[size - 2] === CR) size -= 2
    }
    whole[size++] = byte
  }
  return whole.subarray(0, size)
}

function decodeAs(bytes: Uint8Array, charset: string | undefined): string {
  try {
    if (charset && !/utf-?8/i.test(charset)) return new TextDecoder(charset).decode(bytes)
  } catch {
    // The name of the encoding is unknown.
  }
  // Older Chinese phones use this encoding without saying so.
  return new TextDecoder('gb18030').decode(bytes)
}

/** A few broken characters, as in a note that was cut off, don't mean that the encoding is a different one. */
function decode(bytes: Uint8Array, charset?: string): string {
  const text = new TextDecoder().decode(bytes)
  const foreign = text.replace(/[\0-\x7f]+/g, '')
  const broken = foreign.split('\ufffd').length - 1
  if (charset ? /utf-?8/i.test(charset) : broken * 3 <= foreign.length) return text
  return decodeAs(bytes, charset ?? /^[^:\n]{0,99};CHARSET=([\w-]+)/im.exec(text)?.[1])
}

function textOf(bytes: Uint8Array): string {
  const wide = { '255,254': 'utf-16le', '254,255': 'utf-16be' }[bytes.subarray(0, 2).join()]
  return wide ? new TextDecoder(wide).decode(bytes) : decode(withWholeCharacters(withoutPictures(bytes)))
}

/** The lines without their breaks. After a "=", a quoted-printable line continues on the next one. */
function linesOf(text: string): string[] {
  const lines: string[] = []
  let goesOn = false
  // If several files were joined, each has its own byte order mark, and the line break between them may be missing.
  const whole = text.replaceAll('\ufeff', '').replace(/END:VCARD(?=BEGIN:VCARD)/gi, '$&\n')
  for (const line of whole.split(/\r\n|\r|\n/)) {
    const isRest: boolean = goesOn && !/^END:VCARD/i.test(line)
    goesOn = line.endsWith('=') && (isRest || /^[^:]*QUOTED-PRINTABLE/i.test(line))
    const piece = goesOn ? line.slice(0, -1) : line
    if (isRest) lines[lines.length - 1] += piece
    else if (lines.length && /^[ \t]/.test(line)) lines[lines.length - 1] += piece.slice(1)
    else if (piece) lines.push(piece)
  }
  return lines
}

function unquoted(value: string, charset?: string): string {
  const bytes = (value.match(/=[\da-f]{2}|[^]/giu) ?? []).flatMap((piece) =>
    piece.length === 3 ? parseInt(piece.slice(1), 16) : [...new TextEncoder().encode(piece)],
  )
  return decode(Uint8Array.from(bytes), charset)
}

/** The names and numbers of a card, by the names of their properties. */
type Card = Record<'N' | 'FN' | 'ORG' | 'TEL', string[]>
const emptyCard = (): Card => ({ N: [], FN: [], ORG: [], TEL: [] })

/** Adds the line to the card if it is a name or a number. */
function addLine(line: string, card: Card) {
  const [, name, parameters = '', text = ''] = /^(?:[\w-]+\.)?(N|FN|ORG|TEL)(;(?:"[^"]*"|[^":])*)?:(.+)/is.exec(line.slice(0, 5000)) ?? []
  if (!name) return
  const value = text.replace(/\s{2,}/g, ' ')
  const charset = /;CHARSET=([\w-]+)/i.exec(parameters)?.[1]
  card[name.toUpperCase() as keyof Card].push(/QUOTED-PRINTABLE/i.test(parameters) ? unquoted(value, charset) : value)
}

const unescaped = (value: string) => value.replace(/\\([\\,;:n])/gi, (_, char: string) => (/n/i.test(char) ? ' ' : char)).trim()
/** An escaped ";" doesn't end a part. */
const partsOf = (value = '') =>
  value
    .replace(/\\.|;/gs, (piece) => (piece === ';' ? '\0' : piece))
    .split('\0')
    .map(unescaped)
const escaped = (value: string) => value.replace(/[\\,;]/g, '\\$&').replace(/\p{Cc}+/gu, ' ')

function contactOf(card: Card): Contact {
  const [family = '', given = '', middle = ''] = partsOf(card.N[0])
  const composed = /[a-z]/i.test(family + given) ? [given, middle, family].filter(Boolean).join(' ') : family + middle + given
  const name = unescaped(card.FN[0] ?? '') || composed || partsOf(card.ORG[0])[0]!
  // An extension is dialled after a pause. A ";" would make it a separate number.
  const numbers = card.TEL.map((number) =>
    unescaped(number)
      .replace(/^tel:/i, '')
      .replace(/;(ext=|(?=\d))/gi, ',')
      .replace(/;.*/s, ''),
  )
  return { name, phone: numbers.filter(Boolean).join(';') }
}

/** Throws if the file is damaged or isn't a vCard file. */
export function readVCards(bytes: Uint8Array): Contact[] {
  const contacts: Contact[] = []
  // A card may contain another one, for example of an assistant. Its lines don't belong to the outer card.
  const open: Card[] = []
  for (const line of linesOf(textOf(bytes))) {
    if (/^BEGIN:VCARD/i.test(line)) open.push(emptyCard())
    else if (/^END:VCARD/i.test(line)) {
      const card = open.pop()
      if (!card) throw new SyntaxError('a card lacks its beginning')
      if (!open.length) contacts.push(contactOf(card))
    } else if (open.length) addLine(line, open.at(-1)!)
  }
  if (open.length || !contacts.length) throw new SyntaxError('no whole cards')
  return contacts
}

/** The lines aren't folded, because phones can read them at any length. */
function cardFor({ name, phone }: Contact): string {
  const lines = [
    'BEGIN:VCARD',
    'VERSION:3.0',
    // Some address books ignore cards without an id.
    `UID:${crypto.getRandomValues(new Uint32Array(4)).join('-')}`,
    `N:;${escaped(name)};;;`,
    `FN:${escaped(name)}`,
    // A plain comma, which means the pause before an extension, would end the number.
    ...numbersOf(phone).map((number) => `TEL;TYPE=CELL,PREF:${escaped(number.replace(/\p{Cc}/gu, '').trim())}`),
    'END:VCARD',
  ]
  return lines.map((line) => `${line}\r\n`).join('')
}
export const writeVCards = (contacts: readonly Contact[]): string => contacts.map(cardFor).join('')
