import { system } from './system'

/** Turns what was typed into a web address. Returns "" for any other kind of address, because a script must never run in the app. */
export function webAddress(typed: string): string {
  const address = /^[a-z][a-z\d+.-]*:/i.test(typed) && !/^[\w.-]+:\d/.test(typed) ? typed : `http://${typed}`
  try {
    const url = new URL(address)
    // One of the app's own pages in a frame could access the app around it.
    return /^https?:$/.test(url.protocol) && url.origin !== location.origin ? url.href : ''
  } catch {
    return ''
  }
}

/** The app's page in the app store. "" if the settings have none. */
export const storeLink: string =
  (system.platform === 'android' ? import.meta.env.VITE_ANDROID_STORE_URL : import.meta.env.VITE_APP_STORE_URL) || ''

/** Opens a web page, a phone number or a place outside the app, or the app store. Any other address is ignored. */
export function openUrl(address: string) {
  if (/^(https?|tel|geo|maps):/i.test(address) || (address && address === storeLink)) window.open(address, '_blank', 'noopener,noreferrer')
}
