/** Drawings that the app itself shows, beside those of the picture catalogue. Keep the list sorted. */
export const drawings = [
  'cloud-with-rain',
  'construction',
  'link',
  'magnifying-glass-tilted-left',
  'money-bag',
  'seedling',
  'teacup-without-handle',
] as const

export type Drawing = (typeof drawings)[number]
