import { request } from 'node:http'
import { setTimeout } from 'node:timers/promises'
import { dayOf } from '../../model/day'
import diary from '../../server/books/diary/diary'
import habit from '../../server/books/habit/habit'
import memo from '../../server/books/memo/memo'
import { type Account, type Bench, type Measure, type Sent, asking, callOf } from './run'

const TEXTS = 28
const LETTERS = 2_000_000
const SENTENCE = '傍晚沿着江走了很久，风里有一点点海的味道。'
const PHONES = 6
const HABITS = 20_000

/** How much other users notice while several phones of one account ask for lists of very long texts. */
export function piles(bench: Bench) {
  const writer = bench.prepare((house, account) => {
    const call = callOf(house, account)
    const content = SENTENCE.repeat(LETTERS / SENTENCE.length)
    for (let i = 0; i < TEXTS; i++) {
      diary.handlers.appUpdate!({ ...call, input: { content: i + content } })
      memo.handlers.appUpdate!({ ...call, input: { title: `第${i}篇`, content: i + content } })
    }
  })
  const planner = bench.prepare((house, account) => {
    const call = callOf(house, account)
    for (let i = 0; i < HABITS; i++) habit.insert(call, { name: `习惯${i}` })
  })
  const other = bench.prepare(() => {})

  /** Receives the reply like a phone, but doesn't store it. */
  const take = ({ token }: Account, { method, path, body }: Sent) =>
    new Promise<void>((done, fail) => {
      request(bench.url + path, { method, headers: { token, 'accept-encoding': 'gzip', 'content-type': 'application/json' } }, (reply) =>
        reply.resume().on('end', done),
      )
        .on('error', fail)
        .end(body)
    })

  async function whileAsked(what: string, asked: Sent[], by = writer): Promise<Measure[]> {
    let [wait, memory] = [0, 0]
    const lists = Promise.all(asked.map((sent) => take(by, sent)))
    do {
      wait = Math.max(wait, (await bench.send(other, asking('listLink'))).ms)
      memory = Math.max(memory, bench.memory())
    } while (await Promise.race([lists.then(() => false), setTimeout(20, true)]))
    return [
      { title: `Longest wait of the others while ${what}`, value: wait, unit: 'ms', goal: { most: 500 } },
      { title: `Memory of the server while ${what}`, value: memory, unit: 'MB', goal: { most: 600 } },
    ]
  }

  return async () => {
    const short = asking('listDiary', { digest: 1 })
    const whole = [asking('listDiary'), asking('listMemo')]
    return [
      ...(await whileAsked(`a list of ${TEXTS} texts of ${LETTERS / 1e6} million letters is asked for`, [short])),
      ...(await whileAsked(
        `${PHONES} such lists are asked for whole`,
        Array.from({ length: PHONES }, (_, i) => whole[i % 2]!),
      )),
      ...(await whileAsked(
        `a month of ${HABITS} habits is asked for`,
        [asking('listUserView', { type: 3, time: dayOf(new Date()) })],
        planner,
      )),
    ]
  }
}
