import { commaList } from '@model/commaList'
import { pictureUrl } from '@/utils/pictures'

/** A record's pictures, stored as paths joined by ",". */
export const picturePaths = (images: string | null | undefined) =>
  ['', 'null', 'undefined'].includes(images ?? '') ? [] : commaList(images)

export const picturesOf = (images: string | null | undefined) => picturePaths(images).map((path) => pictureUrl(path))
