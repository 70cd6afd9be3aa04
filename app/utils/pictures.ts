import { isKeptPicture, keptPictureUrl } from '@/shell/keptPictures'
import { BASE_URL } from './requset'

/**
 * Where a stored picture path is shown from: full and local addresses as they stand, all others below
 * the server's address. Nothing stored gives `otherwise`.
 */
export function pictureUrl(path: string | null | undefined, otherwise = ''): string {
  if (!path || path === 'null') return otherwise
  if (isKeptPicture(path)) return keptPictureUrl(path) || otherwise
  if (path.startsWith('../../static/')) return path.slice('../..'.length)
  return /^(http|data:|blob:|_doc\/|\/static\/)/.test(path) ? path : BASE_URL + path.replace(/^\/+/, '')
}
