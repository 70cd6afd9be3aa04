import type { Plugin } from 'postcss'

/** The widths below which there is less room: phones of 360 px, of 320 px, and small ones whose browser enlarges everything. */
const WIDTHS: Record<string, number> = { narrow: 375, small: 360, tiny: 320 }

/** Layouts change at these widths, and at no others: `@media (--narrow)`. */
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
