import { expect, test } from 'vitest'
import { distinct, inOrder, initialOf, mergeBackup, missingFrom, searchContacts, sortContacts, storable, syncStatus } from './businessCard'

test('names are sorted by pinyin, with the pronunciation of surnames, and no Chinese name is under I, U or V', () => {
  const names = ['曾明', '单田', '解放', '张三', '阿姨', '尉迟恭', '万里', '万俟东', 'zoe', 'Ivy', '12306', '😀', 'Ａ', '']
  expect(names.map(initialOf).join('')).toBe('ZSXZAYWMZI####')
  const letters = new Set(Array.from({ length: 0x9fa6 - 0x4e00 }, (_, i) => initialOf(String.fromCharCode(0x4e00 + i))))
  expect([...letters].sort().join('')).toBe('ABCDEFGHJKLMNOPQRSTWXYZ')
})

test('within a letter, pinned contacts come first, and the others are sorted by pinyin', () => {
  const contacts = ['张伟', '张安', '周2', '周10', '赵一'].map((name) => ({ name, phone: '1', isTop: Number(name === '周10') }))
  expect(inOrder(contacts).map(({ name }) => name)).toEqual(['周10', '张安', '张伟', '赵一', '周2'])
})

test('groups keep the order of the list, and the search ignores upper case, blanks and the signs in numbers', () => {
  const groups = sortContacts(
    [
      ['', '10086'],
      ['张三', '138 0013'],
      ['Zoe', '1'],
      ['安', '(010)-2'],
    ].map(([name, phone]) => ({ name: name!, phone: phone! })),
  )
  const found = (text: string) => searchContacts(groups, text).map(({ initial, data }) => initial + data.map(({ name }) => name))
  expect(['', 'zO', '80013', '138-0013 ', '0102', 'zhang'].map(found)).toEqual([
    ['A安', 'Z张三,Zoe', '#'],
    ['ZZoe'],
    ['Z张三'],
    ['Z张三'],
    ['A安'],
    [],
  ])
})

test("blanks don't make another contact, but the order of the numbers does, and a restored contact is recognised", () => {
  const [first, spaced, turned] = [
    { name: '张三', phone: '1;2' },
    { name: '张\u3000三', phone: '1 ; 2' },
    { name: '张三', phone: '2;1' },
  ]
  expect(distinct([first, spaced, turned])).toEqual([first, turned])
  expect(missingFrom([{ name: '李四', phone: '138-0013-8000;2' }], [{ name: '李四', phone: '13800138000; ;2;' }, first])).toEqual([first])
  const copied = { name: '张三', phone: '\u202d1\u202c;2' }
  expect([storable(copied), missingFrom([copied], [first])]).toEqual([first, []])
})

const people = (...phones: string[]) => phones.map((phone) => ({ name: '张三', phone }))
test.each([
  // The numbers in the cloud, on the phone, and in the cloud afterwards.
  ['a second number', ['1'], ['1;2'], ['1;2']],
  ['a number that is no longer on the phone', ['1;2'], ['2'], ['1;2']],
  ['a changed number', ['1;2'], ['1-;3'], ['1-;3;2']],
  ['another person with the same name', ['1'], ['2'], ['1', '2']],
  ['two entries for one person on the phone', ['1;2'], ['1;2', '1'], ['1;2', '1']],
  ['one entry instead of two', ['1'], ['1;2', '1;3'], ['1;2', '1;3']],
])('a backup of %s', (_, before, phone, after) => {
  function backUp(cloud: { id: number; name: string; phone: string }[]) {
    const { added, changed } = mergeBackup(cloud, people(...phone))
    const kept = cloud.map((contact) => changed.find(({ id }) => id === contact.id) ?? contact)
    return [...kept, ...added.map((contact, i) => ({ ...contact, id: 100 + i }))]
  }
  const once = backUp(people(...before).map((contact, id) => ({ ...contact, id })))
  expect(once.map(({ phone }) => phone)).toEqual(after)
  expect(backUp(once)).toEqual(once)
})

test('nobody is restored twice on the next phone', () => {
  const cloud = people('1', '3', '1;2')
  expect(missingFrom([], cloud)).toEqual(people('3', '1;2'))
  expect(missingFrom(people('2;1;4'), cloud)).toEqual(people('3'))
})

test.each([
  [10, 12, '✓已同步'],
  [10, 7, '3待备份'],
  [0, 5, '+5云端较新'],
  [0, 0, '0待备份'],
])('%i on the phone and %i in the cloud: %s', (phone, cloud, status) => {
  expect(Object.values(syncStatus(phone, cloud)).join('')).toBe(status)
})
