import { workShift } from '@model/books/classManager'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { endName } from '@/utils/requestNames'
import { useForm } from './useForm'

const shift = { id: 7, name: '早班', hours: 8, price: 30, totalPrice: 240, given: '' }
const open = (stored: object = {}) => {
  const record = { ...shift, ...stored }
  const form = reactive({ name: record.name, hours: '8', price: '30', totalPrice: String(record.totalPrice), isOpen: false })
  return { form, ...useForm(workShift, form, { record }) }
}

test('a change is what will be stored otherwise, and what only the form has stays in it', () => {
  const { form, changes, body } = open()
  Object.assign(form, { price: '30.00', isOpen: true })
  expect([changes(), body()]).toEqual([{ isOpen: true }, { id: 7 }])
})

test.each([
  ['follows, also when code has written the same', {}, { totalPrice: '240.00' }, '270', undefined],
  ["stays the user's own", {}, { totalPrice: '300' }, '300', '300'],
  ['stays what he gave before', { totalPrice: 300, given: 'totalPrice' }, {}, '300', undefined],
  ['follows again once it was cleared', { totalPrice: 300, given: 'totalPrice' }, { totalPrice: '' }, '270', '270'],
])('what is reckoned %s', (_, stored, typed, shown, sent) => {
  const { form, body } = open(stored)
  Object.assign(form, typed)
  form.hours = '9'
  expect([form.totalPrice, body()]).toEqual([shown, { id: 7, hours: '9', ...(sent && { totalPrice: sent }) }])
})

test('a new record keeps its name, however it is corrected, until it is stored; the one after it has another', () => {
  const form = reactive({ name: '夜斑' })
  const { body } = useForm(workShift, form)
  const { requestId } = body() as { requestId: string }
  form.name = '夜班'
  expect(body()).toEqual({ name: '夜班', requestId })
  endName(requestId)
  expect(body()).not.toMatchObject({ requestId })
})
