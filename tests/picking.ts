import type { FileChooser, Locator } from 'playwright-core'
import { TEST_PHOTO } from '../server/outside/testVision'
import { button } from './reading'

/* Helpers for the phone's pickers. */

/** Taps the element that opens the file chooser, and chooses the files. The default is one small picture. */
export async function pickFiles(opener: Locator, files: Parameters<FileChooser['setFiles']>[0] = png()) {
  const [chooser] = await Promise.all([opener.page().waitForEvent('filechooser'), opener.tap()])
  await chooser.setFiles(files)
}
export const png = (buffer: Buffer = TEST_PHOTO, name = 'a.png') => ({ name, mimeType: 'image/png', buffer })

/** Opens the date picker of a row, taps each of the days on its wheel, and confirms. */
export async function pickDay(row: Locator, ...days: number[]) {
  const page = row.page()
  await row.tap()
  const wheels = page.getByRole('dialog').filter({ has: page.locator('.wheels') })
  for (const day of days) await wheels.getByText(`${day}日`, { exact: true }).tap()
  await button(wheels, '确定').tap()
  await wheels.waitFor({ state: 'detached' })
}
