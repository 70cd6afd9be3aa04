/* The build (vite.config.ts) reads this file too, so it must not import anything. */

/** The emoji that can be chosen as a sport's picture. */
export const ICONS = '🏃 🚶 🚴 🏊 🏋️ 🤸 🧘 🧗 ⛹️ 🤾 ⚽ 🏀 🏸 🏓 🎾 🥊 🥋 ⛷️ 🏂 🛹 💪 🏌️ 🚣 🤽 🏇 🥏'.split(' ')

/** The emoji for the icon names in older records. */
export const OLD_ICONS: Record<string, string> = {
  'tn-icon-sport-jog': '🚶',
  'tn-icon-sport-cycle': '🚴',
  'tn-icon-sport-swim': '🏊',
  'tn-icon-like': '💪',
  'tn-icon-fire': '🔥',
  'tn-icon-star': '⭐',
  'tn-icon-flag': '🏁',
}
