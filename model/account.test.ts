import { expect, test } from 'vitest'
import { isOneMailAddress, isPassword, looksLikeMail } from './account'

test.each([
  ['a@b.cn', true, true],
  ['li.ming+x@example.com.cn', true, true],
  ['a@bcd', true, true],
  ['a@bc', false, true],
  ['a b@c.cn', false, false],
  ['@b.cn', false, false],
  ['a@b.cn,c@d.cn', true, false],
  ['a@b.cn\nbcc: c@d.cn', true, false],
  [`a@${'b'.repeat(260)}.cn`, true, false],
])('%j looks like a mail address: %s, and is exactly one: %s', (mail, looks, is) => {
  expect(looksLikeMail(mail)).toBe(looks)
  expect(isOneMailAddress(mail)).toBe(is)
})

test.each([
  ['abc123', true],
  ['abcdefgh12345', true],
  ['abc12', false],
  ['abcdefghi12345', false],
  ['123456', false],
  ['abcdef', false],
  ['abc 123', false],
  ['abc123!', false],
])('password %j: %s', (password, fits) => expect(isPassword(password)).toBe(fits))
