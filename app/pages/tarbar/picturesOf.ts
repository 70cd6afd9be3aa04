import { commaList } from '@model/commaList'
import { pictureUrl } from '@/utils/pictureUrl'

/** The pictures of a record, which are stored as paths separated by commas. */
export const picturePaths = (images: string | null | undefined) =>
  ['', 'null', 'undefined'].includes(images ?? '') ? [] : commaList(images)

export const picturesOf = (images: string | null | undefined) => picturePaths(images).map((path) => pictureUrl(path))
