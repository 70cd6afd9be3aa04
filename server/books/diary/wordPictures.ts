import { pictureLibrary } from '../../pictureLibrary'
import { pictureSizeOf } from '../../pictureSize'

/** In pixels. More would not be seen on a printed page, but an export of many photos would take minutes. */
const SIDE = 1600

/**
 * Word doesn't know WebP, and doesn't turn photos upright. For these, `copy` becomes a JPEG that it can show. Returns the file to
 * use, which is the original if there is no copy.
 */
export async function forWord(original: string, copy: string): Promise<string> {
  const { type, orientation = 1 } = pictureSizeOf(original)
  if (type !== 'webp' && orientation === 1) return original
  const open = await pictureLibrary()
  if (!open) return original
  const picture = open(original, { failOn: 'none' }).resize({ width: SIDE, height: SIDE, fit: 'inside', withoutEnlargement: true })
  // Browsers don't turn WebP pictures either.
  if (type !== 'webp') picture.autoOrient()
  try {
    await picture.flatten({ background: 'white' }).jpeg({ quality: 90 }).timeout({ seconds: 20 }).toFile(copy)
    return copy
  } catch {
    return original
  }
}
