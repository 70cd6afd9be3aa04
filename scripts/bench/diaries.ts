import { addDays, dayOf } from '../../model/day'
import type { Call } from '../../server/call'
import diary from '../../server/kinds/diary'
import type { Account, Bench, Measure } from './run'

const TEXT = '傍晚沿着江走了很久，风里有一点点海的味道。太阳落下去之前，整条江都是橘色的。'
const TRIES = 5

/** Opening and searching a diary of 3,000 entries, beside one of thirty. */
export function diaries(bench: Bench) {
  const today = dayOf(new Date())
  const accountWith = (count: number) =>
    bench.prepare((house, { id }) => {
      const call = { house, store: house.store, user: id } as Call
      for (let i = 0; i < count; i++) {
        const content = `<p style="font-size: 14px">第${i}篇。${[5, 15, 25].includes(i) ? '想念' : ''}</p><p>${TEXT.repeat(1 + (i % 12))}</p>`
        const now = new Date(Date.now() - i * 86_400_000)
        diary.ends.appUpdate!({ ...call, now, input: { time: `${addDays(today, -i)} 08:00:00`, content } })
      }
    })
  const accounts = [accountWith(30), accountWith(3000)] as const

  /** From the tap to what was asked for, on a phone four times slower than this machine. */
  async function times(account: Account) {
    const opened: number[] = []
    const found: number[] = []
    for (let i = 0; i < TRIES; i++) {
      const page = await bench.phone(account, 4)
      await page.goto('/')
      const tile = page.getByRole('button', { name: '日记' })
      await tile.waitFor()
      let start = performance.now()
      await tile.click()
      await page.getByText('第0篇').waitFor()
      opened.push(performance.now() - start)
      await page.getByRole('button', { name: '菜单' }).click()
      await page.getByRole('button', { name: '历史日记' }).click()
      await page.getByText(/共 (30|3000) 篇日记/).waitFor()
      await page.getByPlaceholder('搜索日记内容').last().fill('想念')
      // Nobody types faster.
      await page.waitForTimeout(1000)
      start = performance.now()
      await page.keyboard.press('Enter')
      await page.getByText(/共 3 篇日记，/).waitFor()
      found.push(performance.now() - start)
      await page.context().close()
    }
    return [opened, found].map((times) => times.sort((a, b) => a - b)[Math.floor(TRIES / 2)]!)
  }

  return async (): Promise<Measure[]> => {
    const few = await times(accounts[0])
    const many = await times(accounts[1])
    return ['opens', 'is searched'].map((what, i) => ({
      title: `A diary of 3,000 entries ${what}, processor slowed 4 times; one of thirty: ${few[i]!.toFixed()} ms`,
      value: many[i]!,
      unit: 'ms',
      goal: { most: Math.round(few[i]! * 1.3 + 20) },
    }))
  }
}
