import { bills } from './bench/bills'
import { diaries } from './bench/diaries'
import { ground } from './bench/ground'
import { memos } from './bench/memos'
import { type Bench, type Measure, openBench } from './bench/run'
import { schedules } from './bench/schedules'

/*
 * npm run bench: measures on this machine, beside the goals. Each record book prepares its accounts, then
 * measures; one line a book.
 */
const books: ((bench: Bench) => () => Promise<Measure[]>)[] = [ground, bills, diaries, memos, schedules]

const asked = process.argv[2]
const bench = openBench()
try {
  const measures = books.filter((book) => !asked || book.name === asked).map((book) => book(bench))
  await bench.start()
  for (const measure of measures)
    for (const { title, value, unit, goal } of await measure()) {
      const kept = 'most' in goal ? value <= goal.most : value >= goal.least
      const bound = 'most' in goal ? `at most ${goal.most}` : `at least ${goal.least}`
      console.log(`${kept ? '✓' : '✗'} ${title}: ${value.toFixed(value < 100 ? 1 : 0)} ${unit} (${bound})`)
    }
} finally {
  await bench.close()
}
