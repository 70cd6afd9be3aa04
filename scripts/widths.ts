import type { Plugin } from 'postcss'

/** Narrower than most phones; and a small phone whose browser enlarges everything. */
const WIDTHS: Record<string, number> = { narrow: 359, tiny: 319 }

/** Layouts change at two widths, and at no others: `@media (--narrow)` and `@media (--tiny)`. */
export const namedWidths: Plugin = {
  postcssPlugin: 'named-widths',
  Once(root) {
    if (root.source?.input.file?.includes('node_modules')) return
    root.walkAtRules('media', (rule) => {
      if (rule.params.includes('max-width'))
        throw rule.error(
          `Name the width: ${Object.keys(WIDTHS)
            .map((name) => `(--${name})`)
            .join(' or ')}`,
        )
      rule.params = rule.params.replace(/--(\w+)/, (_, name: string) => {
        if (!WIDTHS[name]) throw rule.error(`No width is called "${name}"`)
        return `max-width: ${WIDTHS[name]}px`
      })
    })
  },
}
