import { createHash } from 'node:crypto'

/** Records hold pictures from anywhere, such as a sign-in provider's; screens also fetch them, to draw them into a picture. */
const ANYWHERE = "'self' data: blob: https: http:"

/**
 * What a browser may do in the app's page. Whatever text got past the cleaner, only the app's own code runs, and
 * other sites can't lay the app under theirs. Answers the policy for a browser, by its name.
 */
export function contentPolicy(page: string): (browser?: string) => string {
  const inline = [...page.matchAll(/<script>([^]*?)<\/script>/g)].map(
    ([, code]) => `'sha256-${createHash('sha256').update(code!).digest('base64')}'`,
  )
  return (browser = '') => {
    // The code scanner is WebAssembly, for which iOS 15 knows only the wider word.
    const compiled = /\bOS 15_/.test(browser) ? "'unsafe-eval'" : "'wasm-unsafe-eval'"
    return [
      "default-src 'self'",
      `script-src 'self' ${compiled} ${inline.join(' ')}`,
      // Diaries and drawings carry styles of their own.
      "style-src 'self' 'unsafe-inline'",
      ...['img-src', 'media-src', 'connect-src'].map((kind) => `${kind} ${ANYWHERE}`),
      // The web-view screen shows any site.
      'frame-src https: http:',
      "object-src 'none'",
      "base-uri 'none'",
      "form-action 'self'",
      "frame-ancestors 'self'",
    ].join('; ')
  }
}
