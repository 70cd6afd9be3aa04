import { isKeptPicture, keptPictureUrl } from '@/shell/keptPictures'
import { BASE_URL } from './requset'

/**
 * The address of a stored picture. Full and local addresses stay as they are, and all others are relative to the server's
 * address. If nothing is stored, this returns `otherwise`.
 */
export function pictureUrl(path: string | null | undefined, otherwise = ''): string {
  if (!path || path === 'null') return otherwise
  if (isKeptPicture(path)) return keptPictureUrl(path) || otherwise
  if (path.startsWith('../../static/')) return path.slice('../..'.length)
  return /^(http|data:|blob:|_doc\/|\/static\/)/.test(path) ? path : BASE_URL + path.replace(/^\/+/, '')
}
