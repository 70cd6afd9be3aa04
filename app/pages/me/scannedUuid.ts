/** The code of the waiting desktop within a scanned text: what follows the first "=", else the whole text. */
export const scannedUuid = (text: string) => (text.includes('=') ? text.split('=')[1]! : text)
