import { BASE_URL } from '@/utils/requset'

/** Where a picture is fetched from: the web, this server, or the text itself; "" for any other address. */
export function pictureSource(address: string): string {
  if (/^(https?:\/\/|data:image\/(png|jpe?g|gif|webp|bmp);)/i.test(address) || address.startsWith(BASE_URL)) return address
  const path = address.replace(/^\/+/, '')
  return path.startsWith('profile/') ? BASE_URL + path : ''
}

/** The same for an address as it is written in a text, where "&" is "&amp;". */
export const writtenSource = (address: string) => pictureSource(address.replaceAll('&amp;', '&'))

/** The same for a video or a sound, which never stand in the text itself. */
export const playerSource = (address: string) => (/^data:/i.test(address) ? '' : pictureSource(address))
