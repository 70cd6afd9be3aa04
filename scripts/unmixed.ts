import type { AtRule, Declaration, Plugin } from 'postcss'

/** For a background, a line or a bar, the first colour is used if it is at least this percentage of the mixture. */
const LEAST = 30
/** Text colours are mixed from an accent and a readable colour, in this order. */
const isText = ({ prop, value }: Declaration) => /^color$|ink|text/.test(prop) && !value.includes('transparent')

/** Reads a mixture such as `color-mix(in srgb, A 30%, B)` from its bracket on. Returns its parts and the rest of the text. */
function readMix(text: string) {
  const parts = ['']
  let depth = 0
  for (let i = 0; i < text.length; i++) {
    const char = text[i]!
    if (char === '(') depth++
    if (char === ')' && !--depth) return { parts, rest: text.slice(i + 1) }
    if (char === ',' && depth === 1) parts.push('')
    else if (i) parts[parts.length - 1] += char
  }
  throw new Error(`An open bracket: ${text}`)
}

/** Replaces each mixture in a value with one of its colours. */
function unmixed(value: string, least: number): string {
  const start = value.indexOf('color-mix(')
  if (start < 0) return value
  const { parts, rest } = readMix(value.slice(start + 'color-mix'.length))
  const [, colour = '', share = '50'] = /^(.*?)(?:\s+([\d.]+)%)?$/s.exec(parts[1]!.trim()) ?? []
  return value.slice(0, start) + unmixed(+share < least ? parts[2]!.trim() : colour, least) + unmixed(rest, least)
}

/**
 * Browsers that can't mix colours (iOS before 16.2, Chromium before 111) ignore such a colour completely, and a sheet would have
 * no background. So they get one of the two colours.
 */
export const unmixedForOlderPhones: Plugin = {
  postcssPlugin: 'unmixed-for-older-phones',
  OnceExit(root, { AtRule }) {
    root.walkRules((rule) => {
      if (/keyframes$/.test((rule.parent as AtRule).name)) return
      const plain = rule.nodes.flatMap((node) =>
        node.type === 'decl' && node.value.includes('color-mix(')
          ? node.clone({ value: unmixed(node.value, isText(node) ? 100 : LEAST) })
          : [],
      )
      if (!plain.length) return
      const older = new AtRule({ name: 'supports', params: 'not (color: color-mix(in srgb, red, red))', source: rule.source })
      rule.after(older.append(rule.clone({ nodes: plain })))
    })
  },
}
