import type { Sharp, SharpOptions } from 'sharp'

type Open = (file: string, options: SharpOptions) => Sharp

let library: Promise<Open | undefined> | undefined
async function load(): Promise<Open | undefined> {
  try {
    const { default: sharp } = await import('sharp')
    // Each picture is only converted once, and a small server needs its memory for other things.
    sharp.cache(false)
    sharp.concurrency(1)
    // The library can read many more formats, and some of them name other files.
    sharp.block({ operation: ['VipsForeignLoad'] })
    sharp.unblock({ operation: ['Jpeg', 'Png', 'Webp'].map((format) => `VipsForeignLoad${format}File`) })
    return sharp
  } catch (error) {
    console.error("This machine can't convert pictures, so they stay as they are:", (error as Error).message)
    return undefined
  }
}

/** The library that converts pictures. Undefined if there is no build of it for this machine. */
export const pictureLibrary = () => (library ??= load())
