import { createHash } from 'node:crypto'

/**
 * Records may contain pictures from anywhere, for example from a sign-in provider. Screens also fetch them to draw them into
 * another picture.
 */
const ANYWHERE = "'self' data: blob: https: http:"

/**
 * What a browser may do in the app's page. Even if a harmful text gets past the cleaning, only the app's own code runs, and other
 * sites can't embed the app. Returns a function that gives the policy for a browser, by its name.
 */
export function contentPolicy(page: string): (browser?: string) => string {
  const inline = [...page.matchAll(/<script>([^]*?)<\/script>/g)].map(
    ([, code]) => `'sha256-${createHash('sha256').update(code!).digest('base64')}'`,
  )
  return (browser = '') => {
    // The code scanner uses WebAssembly. iOS 15 only allows it with the wider permission.
    const compiled = /\bOS 15_/.test(browser) ? "'unsafe-eval'" : "'wasm-unsafe-eval'"
    return [
      "default-src 'self'",
      `script-src 'self' ${compiled} ${inline.join(' ')}`,
      // Diaries and drawings have inline styles.
      "style-src 'self' 'unsafe-inline'",
      ...['img-src', 'media-src', 'connect-src'].map((kind) => `${kind} ${ANYWHERE}`),
      // The web-view screen can show any site.
      'frame-src https: http:',
      "object-src 'none'",
      "base-uri 'none'",
      "form-action 'self'",
      "frame-ancestors 'self'",
    ].join('; ')
  }
}
