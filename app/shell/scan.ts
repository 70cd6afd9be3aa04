import { ask } from './dialogs'
import { layers } from './layers'
import { asInternalAction } from './pictures'
import { plugin } from './plugins'

/**
 * Opens the code scanner; answers the code's text, or undefined when the user thought better of it. Reads
 * QR codes, or with `bars` the bar codes of goods and books.
 */
export const scanCode = ({ bars = false } = {}): Promise<string | undefined> =>
  asInternalAction(async () => {
    const native = plugin('Scanner')
    if (native) return new Promise((done) => native.scan({ bars }, done))
    return ask<string>(await layers.scanner(), { bars })
  })
