/*
 * Tests how a form stays in step with its stored record: what a save sends, how changes from
 * another device are combined with typed ones, and what survives a lost reply or a reload. `open`
 * builds an `Edit` on a small task record, and its `type` imitates the user, including the rule
 * that calculates the total. Servers are plain functions handed to `save`, and the code of their
 * reply decides whether it ends, merges or sends again.
 */
import { code, listed, longText, money, recordKind, text } from '@model/fields'
import { GONE } from '@model/refusal'
import { expect, test, vi } from 'vitest'
import { Edit, type Known } from './edit'
import type { Moved } from './merge'

// Fixes the codes that the fake servers below use: 200 is done and -1 is a lost reply. A conflict
// needs no entry, since `isConflict` compares with 409 itself.
vi.mock('@/utils/requset', () => ({
  isDone: ({ code }: { code: number }) => code === 200,
  isLost: ({ code }: { code: number }) => code === -1,
}))

const task = recordKind(
  'task',
  {
    name: text(20, '名称'),
    hours: money('工时'),
    price: money('单价'),
    total: money('总价'),
    repeatType: code([0, 1, 2], '重复'),
    repeatTime: text(20),
    images: listed(text(200)),
  },
  { together: [['repeatType', 'repeatTime']] },
)
/**
 * The total agrees with the rule, 8 × 30 = 240, so that running it on an unchanged form makes no
 * difference. `colour` is neither a field of the kind nor in the form, so it is never sent.
 */
const stored = {
  id: 7,
  revision: 3,
  name: '早班',
  hours: 8,
  price: 30,
  total: 240,
  repeatType: 1,
  repeatTime: '2',
  images: 'a',
  colour: null,
}
type Task = typeof stored

/** A form filled from the record. Its total is calculated from the hours and the price. */
function open(from: Partial<Task> | null = {}) {
  const form = { name: '', hours: '', price: '', total: '', repeatType: 0, repeatTime: '', images: '' }
  const shownOf = ({ name, hours, price, total, repeatType, repeatTime, images }: Task) => ({
    ...{ name, repeatType, repeatTime, images },
    ...{ hours: String(hours), price: String(price), total: String(total) },
  })
  const edit = new Edit(task, form, shownOf as never)
  // With null there is no record, and the form's empty values become the state that later changes
  // are compared with.
  edit.fill(from ? { ...stored, ...from } : undefined)
  const follow = edit.addRule(['hours', 'price'], () => ({ total: String(+form.hours * +form.price) }))
  // Sets one field after the other and runs the rule at once, so the order of the keys matters.
  // With hours 9 and then total 240, the rule first writes 270, and the typed 240 replaces it.
  const type = (values: Partial<typeof form>) => {
    for (const [name, value] of Object.entries(values)) {
      Object.assign(form, { [name]: value })
      if (name === 'hours' || name === 'price') follow()
    }
  }
  return { edit, form, type }
}
const sent = (edit: ReturnType<typeof open>['edit']) => {
  const { id: _, revision: __, requestId: ___, ...changes } = edit.body()
  return changes
}

// The amount 30.00 equals the stored 30 because fields are compared by their kind, not as text. In
// the last row `shownOf` turns null into the text 'null', which plays the part of a default: the
// stored value is blank and the shown one isn't, so it is sent although nobody typed it.
test.each([
  ['nothing', {}, {}, {}],
  ['nothing for the same value in another form', {}, { price: '30.00' }, {}],
  ['what was typed, and what follows from it', {}, { hours: '9' }, { hours: '9', total: '270' }],
  ['a total that was changed back', {}, { hours: '9', total: '240' }, { hours: '9' }],
  ['a cleared field', {}, { total: '' }, { total: '' }],
  ['the default that the form shows for an empty field', { price: null as never }, {}, { price: 'null' }],
])('a save sends %s', (_, record, typed, changes) => {
  const { edit, type } = open(record)
  type(typed)
  expect(sent(edit)).toEqual(changes)
})

test('a new record is sent completely, and keeps its request id', () => {
  const { edit, form, type } = open(null)
  const first = edit.body()
  type({ name: '夜班' })
  expect(edit.body()).toEqual({ ...form, requestId: first.requestId, revision: 0 })
})

// In the first row the total 270 only followed from the hours, so it is calculated again with the
// new price, 9 × 40 = 360, and the record's 320 is not kept. In the other rows the total differs
// from the 270 that the rule wrote, so it counts as typed, even where it equals the stored 240.
test.each<[string, elsewhere: Partial<Task>, typed: object, shown: object]>([
  ['calculated values are calculated again', { price: 40, total: 320 }, { hours: '9' }, { price: '40', total: '360' }],
  ['a typed total stays', { name: '中班' }, { hours: '9', total: '300' }, { name: '中班', total: '300' }],
  ['and so does a total that was changed back', { name: '中班' }, { hours: '9', total: '240' }, { hours: '9', total: '240' }],
])('another device has changed the record: %s', (_, elsewhere, typed, shown) => {
  const { edit, form, type } = open()
  type(typed)
  expect(edit.takeOver({ ...stored, revision: 4, ...elsewhere } as Known)).toEqual({ clashes: [], joined: [] })
  expect(form).toMatchObject(shown)
})

// Once the hours are given up, no input differs from the record in the first row, so the total is
// the record's 300. In the last row the typed price of 40 remains, so the rule runs again: 10 × 40
// = 400.
test.each<[string, typed: object, shown: object]>([
  ['calculated values are replaced, too', { hours: '9' }, { hours: '10', total: '300' }],
  ['a total that was typed stays', { hours: '9', total: '250' }, { hours: '10', total: '250' }],
  ['and so does everything else that was typed', { hours: '9', price: '40' }, { hours: '10', price: '40', total: '400' }],
])('the user chooses the hours of the other device: %s', (_, typed, shown) => {
  const { edit, form, type } = open()
  type(typed)
  const { clashes } = edit.takeOver({ ...stored, revision: 4, hours: 10, total: 300 } as Known)
  // Only the hours are given up. A clash about the total has to be left out, or the typed 250
  // would be replaced as well.
  edit.yieldTo(clashes.filter(({ names }) => names.includes('hours')))
  expect(form).toMatchObject(shown)
})

test('the user chooses the start of the other device, so the hours and the total are replaced, too', () => {
  const form = { start: '9', hours: '8', total: '240' }
  const edit = new Edit(recordKind('task', { start: text(5), hours: money('工时'), total: money('总价') }), form)
  // This record has no values for the form, so the ones above stay and count as filled.
  edit.fill({ id: 7, revision: 1 })
  // The two rules form a chain: start 10 gives 7 hours, and these give 210. `yieldTo` goes through
  // the rules in the order they were added, so the one whose output feeds the other must come
  // first.
  const followStart = edit.addRule(['start'], () => ({ hours: String(17 - +form.start) }))
  const followHours = edit.addRule(['hours'], () => ({ total: String(30 * +form.hours) }))
  form.start = '10'
  followStart()
  followHours()
  const { clashes } = edit.takeOver({ id: 7, revision: 2, start: '8', hours: '9', total: '270' } as Known)
  // `takeOver` applies only rules with a typed input. It sets the hours to 7 again but leaves the
  // total at 270, so the second rule is run here, as a change of the hours would do, and gives
  // 210.
  followHours()
  edit.yieldTo(clashes)
  expect(form).toEqual({ start: '8', hours: '9', total: '270' })
})

test.each([
  ['a stored record', {}],
  ['a new one', null],
])('%s is saved until the record is what the form shows, including what is typed in the meantime', async (_, from) => {
  const { edit, form, type } = open(from)
  type({ price: '2' })
  const sent: Record<string, unknown>[] = []
  const reply = await edit.save(
    async (body) => {
      sent.push(body)
      // Typed while the first save is under way. `save` compares the form with the copy it made
      // before sending, so 26 still differs from 2 after the reply, and a second round follows.
      if (sent.length === 1) type({ price: '26' })
      return { code: 200, msg: '', data: 7, revision: 3 + sent.length }
    },
    async () => true,
  )
  expect(reply).toMatchObject({ revision: 5 })
  expect(sent.map(({ price }) => price)).toEqual(['2', '26'])
  expect(edit.record.value).toMatchObject({ id: 7, revision: 5 })
  expect(form.price).toBe('26')
  // A new record is corrected by its request id, since the first save may have written more than its row.
  if (!from) expect(sent[1]).toEqual({ ...sent[0], ...form })
})

test("a text that the form shows in another way than it is stored isn't a change by another device", () => {
  const form = { name: '', note: '' }
  const shownOf = ({ name, note }: typeof form) => ({ name, note })
  const edit = new Edit(recordKind('memo', { name: text(20), note: text(20) }), form, shownOf as never)
  edit.fill({ id: 7, revision: 1, name: '诗', note: '<div>一</div>' } as Known)
  // The editor has turned it into a paragraph.
  form.note = edit.filled.note = '<p>一</p>'
  form.note = '<p>一二</p>'
  // The stored note is the same in both revisions, so the editor's paragraph remains the basis for
  // comparison. If the stored div were compared with it, the note would look changed on both
  // sides.
  expect(edit.takeOver({ id: 7, revision: 2, name: '词', note: '<div>一</div>' } as Known).clashes).toEqual([])
  expect(form).toEqual({ name: '词', note: '<p>一二</p>' })
})

/** A server that holds one record and loses the reply to the first save. */
function losingServer(record: Record<string, unknown>) {
  let isLosing = true
  return async ({ id: _, revision, requestId: __, ...changes }: Record<string, unknown>) => {
    // Hands out a copy, so that later writes to the server's record don't alter the one that the
    // form has taken over.
    if (revision !== record.revision) return { code: 409, msg: '', data: { ...record } }
    // The change is stored before the reply is chosen. A lost reply therefore leaves the server
    // one revision ahead of the form.
    Object.assign(record, changes, { revision: +record.revision! + 1 })
    const reply = isLosing ? { code: -1, msg: '', data: 0 } : { code: 200, msg: '', data: 7, revision: record.revision as number }
    isLosing = false
    return reply
  }
}

test('after a lost reply, the next save stores what the form shows without a question', async () => {
  const record: Record<string, unknown> = { ...stored }
  const server = losingServer(record)
  const settle = vi.fn(async ({ clashes }: Moved) => !clashes.length)
  const { edit, type } = open()
  type({ name: '夜斑', hours: '9' })
  await edit.save(server as never, settle)
  expect(record).toMatchObject({ name: '夜斑', hours: '9' })
  // One field is corrected, and the other is changed back.
  type({ name: '夜班', hours: '8' })
  // The first attempt still carries revision 3 while the server is at 4, and gets a 409. The
  // server's values are among those sent without a reply, so they don't clash, and the next round
  // sends the corrections with revision 4.
  expect(await edit.save(server as never, settle)).toMatchObject({ code: 200 })
  expect(record).toMatchObject({ name: '夜班', hours: '8', total: '240' })
  expect(settle.mock.calls.flatMap(([{ clashes }]) => clashes)).toEqual([])
  expect(edit.changes()).toEqual({})
})

test('after a lost reply, the form can still replace what it has suggested', async () => {
  const { edit, form, type } = open(null)
  type({ name: '夜班' })
  await edit.save(losingServer({ revision: 0 }) as never, async () => true)
  // After the offer of 1, the form differs from what was sent, which held 0. `offer` compares it
  // only with `filled`, so the field still counts as free and can be set to 0 again.
  for (const repeatType of [1, 0]) {
    edit.offer({ repeatType, name: '早班' })
    expect(form).toMatchObject({ repeatType, name: '夜班' })
  }
})

test('if a new record was deleted elsewhere, the next save creates it again', async () => {
  const { edit } = open(null)
  const { requestId } = edit.body()
  // A refusal ends the save after one call. The new request id is for the next save, not for a
  // retry within this one.
  await edit.save(
    async () => ({ code: 500, msg: GONE, data: 0 }),
    async () => true,
  )
  expect(edit.body().requestId).not.toBe(requestId)
})

test('the draft of a long text contains it only once, and still shows what was changed here and elsewhere', () => {
  const diary = recordKind('diary', { content: longText(), address: text(20) })
  const chapter = '傍晚沿着江走了很久。'.repeat(1000)
  const before = { id: 1, revision: 1, content: `${chapter}晴${chapter}`, address: '' }
  const edit = (from: Known) => {
    const form = { content: '', address: '' }
    const edit = new Edit(diary, form, (stored) => ({
      content: (stored as typeof before).content,
      address: (stored as typeof before).address,
    }))
    edit.fill(from)
    return edit
  }
  const writing = edit(before)
  writing.form.content = `${chapter}雨${chapter}`
  const draft = JSON.stringify(writing.state())
  // The text has 20,001 letters and belongs to the form, the filled values and the record. Three
  // full copies would be about 60,000, so the limit of 1.1 allows one copy and little else.
  expect(draft.length).toBeLessThan(1.1 * before.content.length)

  const later = edit({ ...before, revision: 2, address: '江边' } as Known)
  expect(later.restore(JSON.parse(draft))).toEqual({ clashes: [], joined: [] })
  expect(later.body()).toMatchObject({ id: 1, revision: 2, content: writing.form.content })
  expect(later.form.address).toBe('江边')
  const alone = edit(before)
  alone.restore(JSON.parse(draft))
  // The revisions are equal, so nothing is merged. The record in the draft lacked the parts it
  // shares with the form, and this shows that they were put back exactly.
  expect(alone.record.value).toEqual(before)
  expect(edit({ ...before, revision: 2, content: '' } as Known).restore(JSON.parse(draft)).clashes).toHaveLength(1)

  // A text that has become its own record must not overwrite the other one after a reload.
  writing.becomeNew()
  const again = edit({ ...before, revision: 2, content: '' } as Known)
  again.restore(JSON.parse(JSON.stringify(writing.state())))
  // The draft holds no record, so restoring it also drops the one that this editor was filled
  // from, and no merge takes place.
  expect(again.body()).toMatchObject({ revision: 0, content: writing.form.content })
  expect(again.body()).not.toHaveProperty('id')
})

test('a draft from before a field had a value at the start keeps that value, but one that the user has cleared stays empty', () => {
  const earlier = open(null)
  // An offer also goes into `filled`, so the draft shows that the images had a value before they
  // were cleared. The time is blank in both the form and `filled`, which is how `restore` tells
  // the two cases apart.
  earlier.edit.offer({ images: 'a' })
  earlier.type({ name: '夜班', images: '' })
  const { edit, form } = open(null)
  Object.assign(form, { repeatTime: '2026-03-14', images: 'c' })
  // Without a record, `fill` takes the form as it is for the starting state, so the new values
  // must be assigned before it.
  edit.fill()
  edit.restore(JSON.parse(JSON.stringify(earlier.edit.state())))
  expect(form).toMatchObject({ name: '夜班', repeatTime: '2026-03-14', images: '' })
})
