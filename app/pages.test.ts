import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { routes } from './pages'

test('every address has a screen, and every screen has an address', () => {
  const files = ['pages', 'my-components'].flatMap((top) =>
    readdirSync(`app/${top}`, { recursive: true, encoding: 'utf8' }).map((file) => `/${top}/${file}`),
  )
  const screens = files.flatMap((file) => /^(.*\/[a-z][\w-]*)\.vue$/.exec(file)?.[1] ?? [])
  expect(screens.sort()).toEqual([...routes].sort())
})
