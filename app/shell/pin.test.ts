import { expect, test } from 'vitest'
import { digestPin } from './pin'

// The digests come from OpenSSL: openssl kdf -keylen 32 -kdfopt digest:SHA256 -kdfopt pass:… -kdfopt hexsalt:… -kdfopt iter:… PBKDF2
test.each([
  ['1234', '000102030405060708090a0b0c0d0e0f', 1000, '2240ea2a22754a3c4610356ef8e4d7acf25af2ac3d2d11866de97a8b7812c52c'],
  ['987654', 'ffeeddccbbaa99887766554433221100', 100_000, '69221a83a04d5a6e493ebfd35eb1b76fdc89f8cc9cf8f5416ba1557985fd3c76'],
])('the hash of a PIN is the same, however it is calculated: %s', async (pin, salt, iterations, hash) => {
  expect(await digestPin(pin, salt, iterations)).toBe(hash)
  expect(await digestPin(pin, salt, iterations, null)).toBe(hash)
})
