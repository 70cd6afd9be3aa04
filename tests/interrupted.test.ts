import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { putOnPhone } from '../scripts/putOnPhone'
import { phoneRecords } from '../server/demo/phone'
import { type Place, everyForm, formAt, storedEditors } from './everyEditor'
import { useJourney } from './journey'

const DAY_MS = 86_400_000
/** The phone is dropped in the middle of a ten-day cycle, which is still the same one on the next day. */
let ahead = Date.parse('2027-01-12T02:00:00Z') - Date.now()
const now = () => new Date(Date.now() + ahead)
const journey = useJourney({ clock: now })

/** These have no text fields. */
const WITHOUT_TEXT = ['habit/habitDetail', 'target/targetBg']
/** The requests that store something also have a request id. */
const WRITE = /modules\/\w+\/app(?!List|Detail|Get)\w+/

test('what was typed when the phone dropped the app is offered the next day, only for the same thing, and stored only once', async () => {
  const all = await storedEditors(journey, 8)
  const { tryEach } = all
  const phone = journey.browser.contexts()[0]!
  await phone.pages()[0]!.evaluate(putOnPhone, phoneRecords(journey.house.books, now()))
  // From here on, each address that is opened is a new start of the app.
  await phone.addInitScript(() => {
    sessionStorage.clear()
    history.replaceState(null, '')
  })
  await phone.clock.install({ time: now() })
  // The app gives up on its drafts after three seconds, but eight forms at once can keep the browser's database busy for longer.
  await phone.addInitScript(() => {
    const { setTimeout } = window
    const patient = (run: () => void, ms: number, ...given: unknown[]) => (ms === 3000 && given.length ? 0 : setTimeout(run, ms, ...given))
    Object.assign(window, { setTimeout: patient })
  })

  const forms = (await everyForm(all)).filter(([place]) => !WITHOUT_TEXT.includes(place!.path))
  const places = forms.flat()
  const typed = new Map<Place, { before: string[]; isAsked: boolean }>()
  const nameOf = ({ query, steps }: Place) => [decodeURIComponent(query).slice(0, 60), ...steps].join(' > ')

  const inTheEvening = await tryEach(places, async (page, place) => {
    const { type, shown, question, button } = await formAt(page, place)
    // A screen is only shown once it has looked for drafts, but a sheet is shown at once.
    if (place.steps.length) await page.waitForTimeout(300)
    if (await question.count()) return `${nameOf(place)} offers what was typed for something else`
    await type((places.indexOf(place) % 7) + 3)
    // A stored text that saves itself continues without a question.
    const isAsked = (await button.count()) > 0 || !/\bid=/.test(place.query)
    typed.set(place, { before: await shown(), isAsked })
  })

  ahead += DAY_MS
  await phone.clock.setSystemTime(now())
  // What is typed in a form that is still open isn't offered in another one.
  await Promise.all(phone.pages().map((page) => page.goto('/')))
  async function inTheMorning(page: Page, place: Place) {
    const { before, isAsked } = typed.get(place)!
    async function restore() {
      const opened = await formAt(page, place)
      const { question, shown } = opened
      if (isAsked) await question.waitFor()
      // The question takes no taps while it appears, and the form takes none while the question goes.
      for (let turn = 0; await question.count(); turn++) {
        if (turn === 30) throw new Error(`${nameOf(place)} asks again and again`)
        await page.waitForTimeout(400)
        const tap = question.getByRole('button', { name: '恢复' }).tap({ timeout: 2000 })
        await tap.catch(() => {})
        await page.waitForTimeout(400)
      }
      let after = await shown()
      const lost = () => before.filter((value, i) => value !== after[i])
      for (let turn = 0; turn < 30 && lost().length > place.secrets; turn++) {
        await page.waitForTimeout(100)
        after = await shown()
      }
      if (lost().length > place.secrets) throw new Error(`${nameOf(place)} has lost ${lost().join()} and shows ${after.join()}`)
      return opened
    }
    const { form, button } = await restore()
    if (!isSaved(place) || !(await button.count()) || (await button.isDisabled())) return

    /** The id of the record in each reply. The first reply doesn't reach the phone, because the app is dropped before. */
    const stored: string[] = []
    await page.route(WRITE, async (route) => {
      if (!route.request().headers().requestid) return route.continue()
      const response = await route.fetch()
      const { data } = await response.json()
      stored.push(String(data?.id ?? data))
      if (stored.length > 1) await route.fulfill({ response })
    })
    await button.tap()
    for (let turn = 0; turn < 20 && !stored.length && (await form.count()); turn++) await page.waitForTimeout(100)
    if (stored.length) {
      const again = await restore()
      await again.button.tap()
      await again.form.waitFor({ state: 'detached', timeout: 5000 }).catch(() => {})
    }
    const isOpen = (await form.count()) > 0
    await page.unroute(WRITE)
    if (new Set(stored).size > 1) return `${nameOf(place)} is stored twice`
    // Something else has to be chosen before it can be saved.
    if (isOpen) return
    const { question } = await formAt(page, place)
    await page.waitForTimeout(300)
    if (await question.count()) return `${nameOf(place)} offers what was saved`
  }
  const isSaved = (place: Place) => forms.some(([first]) => first === place)
  // A new record changes which one a button on a list opens.
  const turns = [(place: Place) => !isSaved(place), (place: Place) => place.steps.length > 0, () => true]
  const left = new Set(typed.keys())
  const faults = [...inTheEvening]
  for (const isNext of turns) {
    const next = [...left].filter(isNext)
    next.forEach((place) => left.delete(place))
    faults.push(...(await tryEach(next, inTheMorning)))
  }
  expect(
    faults,
    'Keep all that is entered in the form of `useForm` or `usePhoneForm`, and tell it with `belongsTo` what a new record belongs to.',
  ).toEqual([])
}, 900_000)
