import { expect, test } from 'vitest'
import { readVCards, writeVCards } from './vCard'

const read = (text: string) => readVCards(new TextEncoder().encode(text))
const card = (version: string, ...lines: string[]) => ['BEGIN:VCARD', `VERSION:${version}`, ...lines, 'END:VCARD', ''].join('\r\n')

test.each([
  [
    '2.1 with a quoted-printable name that breaks inside a character, and a photo',
    card(
      '2.1',
      'FN;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:=E5=BC=A0=E4=',
      '=B8=89',
      'PHOTO;ENCODING=BASE64;JPEG:/9j/4A',
      ' AQSk==',
      '',
      'TEL;CELL;PREF:138-0013-8000',
      'TEL;HOME:2',
    ),
    { name: '张三', phone: '138-0013-8000;2' },
  ],
  [
    '2.1 with a name whose next line looks like a property',
    card('2.1', 'FN;ENCODING=QUOTED-PRINTABLE:Ming=27s=20=', 'Photography', 'TEL:1'),
    { name: "Ming's Photography", phone: '1' },
  ],
  [
    '2.1 in GBK, without a complete name',
    card('2.1', 'N;CHARSET=GBK;QUOTED-PRINTABLE:=D5=C5;=C8=FD;;;', 'TEL:1'),
    { name: '张三', phone: '1' },
  ],
  [
    '3.0 with a byte order mark, bare line feeds, a folded line and a grouped number',
    `\ufeff${card('3.0', 'FN:Smith\\, J', ' ohn', 'item1.TEL;type=CELL;type=pref:+86 1', 'item1.X-ABLabel:工作')}\n`.replaceAll('\r', ''),
    { name: 'Smith, John', phone: '+86 1' },
  ],
  [
    '4.0 of a firm',
    card('4.0', 'FN:', 'ORG:面包房;前台', 'TEL;VALUE=uri;TYPE="voice,work":tel:+1-555', 'TEL:'),
    { name: '面包房', phone: '+1-555' },
  ],
  [
    'odd parameters, an extension and an escaped semicolon',
    card('4.0', 'N:甲\\;乙;丙', 'TEL;;CELL;:1', 'TEL;LABEL="a:b";VALUEOF=x;ENCODING=a;ENCODING=b:tel:2;ext=3;phone-context=cn'),
    { name: '甲;乙丙', phone: '1;2,3' },
  ],
  ['joined files without a line break', card('3.0', 'FN:甲', 'TEL:1').trim(), { name: '甲', phone: '1' }],
  ['no version, but an end', 'BEGIN:VCARD\nFN:甲\nTEL:1\nEND:VCARD\n\x1a\n', { name: '甲', phone: '1' }],
  [
    'a card that contains the card of an assistant',
    card('2.1', 'FN:甲', 'AGENT:', card('2.1', 'FN:乙', 'TEL:2'), 'TEL:1'),
    { name: '甲', phone: '1' },
  ],
  ['a million blanks', card('3.0', `FN:甲${' '.repeat(1e6)}x`, `NOTE:${' '.repeat(1e6)}x`, 'TEL:1'), { name: '甲', phone: '1' }],
])('reads %s', (_, text, contact) => {
  expect(read(text + text)).toEqual([contact, contact])
})

test.each([
  ['folded inside a character', 'FN:\xe5\xbc\xa0\xe4\r\n \xb8\x89'],
  ['folded like this, with only carriage returns', 'FN:\xe5\xbc\xa0\xe4\r \xb8\x89'],
  ['next to a note that was cut inside a character', 'FN:\xe5\xbc\xa0\xe4\xb8\x89\r\nNOTE:\xe4\xb8'],
  ['in GBK without a declaration', 'FN:\xd5\xc5\xc8\xfd'],
  ['in Big5', 'FN;CHARSET=BIG5:\xb1\x69\xa4\x54', '張三'],
])('reads a name %s', (_, lines, name = '张三') => {
  expect(readVCards(Uint8Array.from(card('2.1', lines), (char) => char.charCodeAt(0)))).toEqual([{ name, phone: '' }])
})

test.each(['', 'name,phone\n张三,1', card('3.0', 'FN:甲') + 'BEGIN:VCARD\r\nVERSION:3.0\r\nFN:乙'])(
  "%j isn't accepted as an address book",
  (text) => {
    expect(() => read(text)).toThrow()
  },
)

test('a written file can be read again, and no name can add lines', () => {
  const contacts = [
    { name: 'A;B,C\\n', phone: '138 0013 8000;*100#;(555) 010-9999,12' },
    { name: `${'很长的 名字'.repeat(30)}${'😀'.repeat(80)}`, phone: '1' },
  ]
  const written = writeVCards(contacts)
  expect(read(written)).toEqual(contacts)
  expect(written).toContain(':(555) 010-9999\\,12\r\n')
  expect(new Set(written.match(/^UID:.+/gm)).size).toBe(2)
  expect(read(writeVCards([{ name: '甲\r\nTEL:9', phone: '1; ;2\nFN:乙' }]))).toEqual([{ name: '甲 TEL:9', phone: '1;2FN:乙' }])
})
