import { ask } from './dialogs'
import { layers } from './drawnLayers'
import { asInternalAction } from './pictures'
import { plugin } from './plugins'

/**
 * Opens the scanner. Returns the text of the code, or undefined if the user cancels. It reads QR codes, or with `bars` the bar
 * codes of goods and books.
 */
export const scanCode = ({ bars = false } = {}): Promise<string | undefined> =>
  asInternalAction(async () => {
    const native = plugin('Scanner')
    if (native) return new Promise((done) => native.scan({ bars }, done))
    return ask<string>(await layers.scanner(), { bars })
  })
