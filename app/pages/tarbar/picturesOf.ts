import { commaList } from '@model/commaList'
import { pictureUrl } from '@/utils/pictures'

/** The addresses of a record's pictures, stored as paths joined by ",". */
export const picturesOf = (images: string | null | undefined) =>
  ['', 'null', 'undefined'].includes(images ?? '') ? [] : commaList(images).map((path) => pictureUrl(path))
