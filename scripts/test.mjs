// npm test: everything that has to hold before a change lands.
// npm test website: the tests of the books that are named (or of any files whose paths hold the word), and nothing else.
import { existsSync } from 'node:fs'
import { install } from './install.mjs'

install()
const words = process.argv.slice(2)
const pathsOf = (book) => [`books/${book}/`, `books/${book}.`, `pages/${book}/`, `tests/${book}/`, `tests/${book}.`]
const filters = words.flatMap((word) => (existsSync(`server/books/${word}`) ? pathsOf(word) : word))

const { check } = await import('./check.mjs')
const unsound = words.length ? 0 : check()

const { startVitest } = await import('vitest/node')
const vitest = await startVitest('test', filters, { watch: false })
const modules = vitest.state.getTestModules()
const count = (state) => modules.flatMap((module) => [...module.children.allTests(state)]).length
// What fails outside any test counts too: a check, a file that doesn't load, a hook, a rejection that nobody handled.
const broken = modules.flatMap((module) => [module, ...module.children.allSuites()]).filter((suite) => suite.errors().length).length
const passed = count('passed')
const counted = count('failed') + broken + vitest.state.getUnhandledErrors().length + unsound
await vitest.close()
const failed = counted || (passed && !process.exitCode ? 0 : 1)
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
