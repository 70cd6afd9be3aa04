// npm test: runs everything that must succeed before a change lands.
// npm test website: only runs the tests of the given books, or of files whose paths contain the word.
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
// Failures outside a test count too: a check, a file that can't be loaded, a hook, or a rejection that nobody has handled.
const broken = modules.flatMap((module) => [module, ...module.children.allSuites()]).filter((suite) => suite.errors().length).length
const passed = count('passed')
const counted = count('failed') + broken + vitest.state.getUnhandledErrors().length + unsound
await vitest.close()
const failed = counted || (passed && !process.exitCode ? 0 : 1)
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
