// Installs and builds what has changed, for start.mjs.
import { fail, install } from './install.mjs'

try {
  install()
  const { build } = await import('./build.mjs')
  await build()
} catch (error) {
  fail(`The app could not be built: ${error.message}`)
}
