/** Finds the code of the waiting desktop in a scanned text. It is what follows the first "=", or else the whole text. */
export const scannedUuid = (text: string) => (text.includes('=') ? text.split('=')[1]! : text)
