import * as books from '../server/books'
import { tileNames } from '../server/common/tiles'
import { bills } from './bench/bills'
import { diaries } from './bench/diaries'
import { ground } from './bench/ground'
import { memos } from './bench/memos'
import { piles } from './bench/piles'
import { type Bench, type Measure, openBench } from './bench/run'
import { schedules } from './bench/schedules'
import { start } from './bench/start'
import { tile } from './bench/tile'
import { view } from './bench/view'

/*
 * npm run bench: measures the speed on this machine and compares it with the goals. Every tile is measured with the demo records
 * of its book. Names on the command line choose some of the books and of the harder tests below.
 */
const trials: Record<string, (bench: Bench) => () => Promise<Measure[]>> = { start, ground, bills, diaries, memos, piles, schedules, view }

const asked = process.argv.slice(2)
const unknown = asked.find((name) => !(name in books || name in trials))
if (unknown) throw new Error(`Nothing to measure is called "${unknown}": ${Object.keys({ ...books, ...trials }).join(', ')}`)
const chosen = <T>(all: Record<string, T>) => Object.entries(all).filter(([name]) => !asked.length || asked.includes(name))

const bench = openBench()
try {
  const measures = chosen(trials).map(([, trial]) => trial(bench))
  for (const [name, book] of chosen(books)) if (tileNames.has(name)) measures.push(await tile(bench, tileNames.get(name)!, book))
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
