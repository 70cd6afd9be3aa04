/** Drawings that the app itself shows, beside those of the picture catalogue. Keep the list sorted. */
export const drawings = [
  'bar-chart',
  'bell',
  'books',
  'calendar',
  'clipboard',
  'cloud-with-rain',
  'construction',
  'desktop-computer',
  'hamster',
  'leaf-fluttering-in-wind',
  'books',
  'cloud-with-rain',
  'construction',
  'credit-card',
  'link',
  'locked',
  'magnifying-glass-tilted-left',
  'money-bag',
  'money-with-wings',
  'seedling',
  'speech-balloon',
  'spiral-calendar',
  'teacup-without-handle',
] as const

export type Drawing = (typeof drawings)[number]
