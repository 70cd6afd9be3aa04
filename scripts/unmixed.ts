import type { AtRule, Declaration, Plugin } from 'postcss'

/** Of a ground, a line or a bar the first colour is kept where it is at least so much of the mixture, in hundredths. */
const LEAST = 30
/** Text is mixed from an accent and the colour that can be read, in this order. */
const isText = ({ prop, value }: Declaration) => /^color$|ink|text/.test(prop) && !value.includes('transparent')

/** Reads one `color-mix(in srgb, A 30%, B)` from its bracket on; answers its parts and what follows. */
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

/** A value with one colour in the place of each mixture. */
function unmixed(value: string, least: number): string {
  const start = value.indexOf('color-mix(')
  if (start < 0) return value
  const { parts, rest } = readMix(value.slice(start + 'color-mix'.length))
  const [, colour = '', share = '50'] = /^(.*?)(?:\s+([\d.]+)%)?$/s.exec(parts[1]!.trim()) ?? []
  return value.slice(0, start) + unmixed(+share < least ? parts[2]!.trim() : colour, least) + unmixed(rest, least)
}

/**
 * Browsers that can't mix colours (iOS before 16.2, Chromium before 111) drop such a colour whole, and a sheet would
 * have no ground. There they get one of its two.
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
