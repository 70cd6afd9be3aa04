import { system } from './system'

/** A typed address as a web address, or "" when it is another kind: a script must never run in the app. */
export function webAddress(typed: string): string {
  const address = /^[a-z][a-z\d+.-]*:/i.test(typed) && !/^[\w.-]+:\d/.test(typed) ? typed : `http://${typed}`
  try {
    const url = new URL(address)
    // The app's own pages shown inside a frame could reach out of it.
    return /^https?:$/.test(url.protocol) && url.origin !== location.origin ? url.href : ''
  } catch {
    return ''
  }
}

/** The app's page in the phone's store; "" when the settings name none. */
export const storeLink: string =
  (system.platform === 'android' ? import.meta.env.VITE_ANDROID_STORE_URL : import.meta.env.VITE_APP_STORE_URL) || ''

/** Opens a web page, a telephone number or a place outside the app, or the store; nothing else. */
export function openUrl(address: string) {
  if (/^(https?|tel|geo|maps):/i.test(address) || (address && address === storeLink)) window.open(address, '_blank', 'noopener,noreferrer')
}
