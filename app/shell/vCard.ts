import { type Contact, numbersOf } from '@model/books/businessCard'
import VCard from 'vcf'

/* Names and numbers in vCard files. The library reads the structure; encodings are left to its caller. */

function decode(bytes: Uint8Array, charset = 'utf-8'): string {
  try {
    return new TextDecoder(charset, { fatal: true }).decode(bytes)
  } catch {
    // What older Chinese phones write without saying so.
    return new TextDecoder('gb18030').decode(bytes)
  }
}

/** The library wants CRLF, and knows nothing of the "=" with which a quoted-printable line goes on in the next. */
function withWholeLines(text: string): string {
  const lines: string[] = []
  let goesOn = false
  for (const line of text.trim().split(/\r\n|\r|\n/)) {
    const isRest: boolean = goesOn && !/^END:VCARD/i.test(line)
    goesOn = line.endsWith('=') && (isRest || /^[^:]*QUOTED-PRINTABLE/i.test(line))
    const piece = goesOn ? line.slice(0, -1) : line
    if (isRest) lines[lines.length - 1] += piece
    else if (piece.trim()) lines.push(piece)
  }
  return lines.join('\r\n')
}

function valueOf(property: VCard.Property): string {
  const { encoding, charset } = property as { encoding?: string; charset?: string }
  const value = property.valueOf() ?? ''
  if (encoding?.toLowerCase() !== 'quoted-printable' && !property.is('quoted-printable')) return value
  const bytes = (value.match(/=[\da-f]{2}|[^]/giu) ?? []).flatMap((piece) =>
    piece.length === 3 ? parseInt(piece.slice(1), 16) : [...new TextEncoder().encode(piece)],
  )
  return decode(Uint8Array.from(bytes), charset)
}

const unescaped = (value: string) => value.replace(/\\([\\,;:n])/gi, (_, char: string) => (/n/i.test(char) ? ' ' : char)).trim()
const escaped = (value: string) => value.replace(/[\\,;]/g, '\\$&').replace(/[\r\n]+/g, ' ')

function contactOf(card: VCard): Contact {
  const all = (name: string) => [card.data[name] ?? []].flat().map(valueOf)
  const [family = '', given = '', middle = ''] = (all('n')[0] ?? '').split(';').map(unescaped)
  const composed = /[a-z]/i.test(family + given) ? [given, middle, family].filter(Boolean).join(' ') : family + middle + given
  const name = unescaped(all('fn')[0] ?? '') || composed || unescaped(all('org')[0]?.split(';')[0] ?? '')
  const numbers = all('tel').map((number) => unescaped(number).replace(/^tel:/i, ''))
  return { name, phone: numbers.filter(Boolean).join(';') }
}

/** Throws when it is no vCard file, or a damaged one. */
export function readVCards(bytes: Uint8Array): Contact[] {
  const charset = { '255,254': 'utf-16le', '254,255': 'utf-16be' }[bytes.subarray(0, 2).join()]
  return withWholeLines(decode(bytes, charset))
    .split(/^(?=BEGIN:VCARD)/im)
    .map((text) => contactOf(new VCard().parse(text)))
}

export const writeVCards = (contacts: readonly Contact[]): string =>
  contacts
    .map(({ name, phone }) => {
      const card = new VCard().set('n', `;${escaped(name)};;;`).set('fn', escaped(name))
      for (const number of numbersOf(phone)) card.add('tel', number.replace(/[\r\n]/g, '').trim(), { type: ['cell', 'pref'] })
      // Unfolded again: the library folds in the middle of an emoji, and phones read lines of any length.
      return `${card.toString('3.0').replaceAll('\r\n ', '')}\r\n`
    })
    .join('')
