/** The limits for one picture or video. */
export const MAX_UPLOAD_MB = 15
export const MAX_UPLOAD_BYTES = MAX_UPLOAD_MB * 1024 * 1024
export const MAX_PIXELS = 50_000_000

/**
 * The server also has smaller copies of each picture. These are the pixels of their shorter sides, for a small square, for half of a
 * phone's width, and for all of it.
 */
export const COPY_SIDES: readonly number[] = [240, 600, 1200]
