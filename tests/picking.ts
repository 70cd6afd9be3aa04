import type { FileChooser, Locator } from 'playwright-core'
import { TEST_PHOTO } from '../server/outside/testVision'
import { button } from './reading'

/* What the phone's pickers are told. */

/** Taps what opens the file chooser, and hands it the files: one small picture unless told. */
export async function pickFiles(opener: Locator, files: Parameters<FileChooser['setFiles']>[0] = png()) {
  const [chooser] = await Promise.all([opener.page().waitForEvent('filechooser'), opener.tap()])
  await chooser.setFiles(files)
}
export const png = (buffer: Buffer = TEST_PHOTO, name = 'a.png') => ({ name, mimeType: 'image/png', buffer })

/** Opens a row's date picker, turns the day's wheel with one tap for each of the days, and confirms. */
export async function pickDay(row: Locator, ...days: number[]) {
  const page = row.page()
  await row.tap()
  const wheels = page.getByRole('dialog').filter({ has: page.locator('.wheels') })
  for (const day of days) await wheels.getByText(`${day}日`, { exact: true }).tap()
  await button(wheels, '确定').tap()
  await wheels.waitFor({ state: 'detached' })
}
