import type { Plugin } from 'postcss'

/**
 * Layouts for less room start below these widths: phones with 360 px, phones with 320 px, small ones that enlarge everything, and
 * any that enlarge it by half or more.
 */
const WIDTHS: Record<string, number> = { narrow: 375, small: 360, tiny: 320, enlarged: 280 }

/** Layouts may only change at these widths: `@media (--narrow)`. */
export const namedWidths: Plugin = {
  postcssPlugin: 'named-widths',
  Once(root) {
    if (root.source?.input.file?.includes('node_modules')) return
    root.walkAtRules('media', (rule) => {
      if (rule.params.includes('max-width')) throw rule.error(`Name the width: --${Object.keys(WIDTHS).join(', --')}`)
      rule.params = rule.params.replace(/--(\w+)/, (_, name: string) => {
        if (!WIDTHS[name]) throw rule.error(`No width is called "${name}"`)
        return `max-width: ${WIDTHS[name]! - 1}px`
      })
    })
  },
}
