import { BASE_URL } from '@/utils/requset'

/** The address from which a picture can be loaded: from the web, from this server, or from the text itself. "" for any other address. */
export function pictureSource(address: string): string {
  if (/^(https?:\/\/|data:image\/(png|jpe?g|gif|webp|bmp);)/i.test(address) || address.startsWith(BASE_URL)) return address
  const path = address.replace(/^\/+/, '')
  return path.startsWith('profile/') ? BASE_URL + path : ''
}

/** The same for an address in HTML, where "&" is written as "&amp;". */
export const writtenSource = (address: string) => pictureSource(address.replaceAll('&amp;', '&'))

/** The same for a video or sound, which can't be part of the text itself. */
export const playerSource = (address: string) => (/^data:/i.test(address) ? '' : pictureSource(address))
