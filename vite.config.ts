import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { resolve } from 'node:path'
import vue from '@vitejs/plugin-vue'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { glyphs } from './app/components/glyphs'
import { drawings } from './app/components/drawings'
import { iconRows } from './server/seed/icons'

const require = createRequire(import.meta.url)
interface IconSet {
  icons: Record<string, { body: string; width?: number; height?: number }>
  aliases?: Record<string, { parent: string }>
  width?: number
  height?: number
}
const iconSet = (name: string): IconSet => JSON.parse(readFileSync(require.resolve(`@iconify-json/${name}/icons.json`), 'utf8'))

function iconOf(set: IconSet, name: string) {
  const icon = set.icons[name] ?? set.icons[set.aliases?.[name]?.parent ?? '']
  if (!icon) throw new Error(`The icon set has no drawing "${name}"`)
  return icon
}

/** Ships the drawings in use and no others: one sheet of glyphs, and a file for each picture. */
function pictures(): Plugin {
  const sheet = () => {
    const set = iconSet('ph')
    const symbols = [...new Set(glyphs)].map((name) => `<symbol id="${name}" viewBox="0 0 256 256">${iconOf(set, name).body}</symbol>`)
    return `<svg xmlns="http://www.w3.org/2000/svg">${symbols.join('')}</svg>`
  }
  const picture = (set: IconSet, name: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${set.width ?? 32} ${set.height ?? 32}">${iconOf(set, name).body}</svg>`
  return {
    name: 'pictures',
    configureServer(server) {
      const set = iconSet('fluent-emoji-flat')
      server.middlewares.use((request, response, next) => {
        const name = /\/profile\/icon\/([\w-]+)\.svg/.exec(request.url ?? '')?.[1]
        const isSheet = request.url?.startsWith('/static/glyphs.svg')
        if (!name && !isSheet) return next()
        response.setHeader('content-type', 'image/svg+xml')
        response.end(isSheet ? sheet() : picture(set, name!))
      })
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'static/glyphs.svg', source: sheet() })
      const set = iconSet('fluent-emoji-flat')
      for (const name of new Set([...iconRows.map((row) => row.drawing), ...drawings]))
        this.emitFile({ type: 'asset', fileName: `profile/icon/${name}.svg`, source: picture(set, name) })
    },
  }
}

const zones = ['Asia/Shanghai', 'America/New_York']

export default defineConfig({
  plugins: [vue(), pictures()],
  resolve: { alias: { '@model': resolve('model'), '@': resolve('app') } },
  publicDir: 'app/public',
  build: {
    outDir: 'dist/app',
    emptyOutDir: true,
    target: 'es2021',
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    chunkSizeWarningLimit: 800,
  },
  test: {
    projects: [
      ...zones.map((TZ) => ({
        extends: true as const,
        test: { name: TZ, include: ['{model,app}/**/*.test.ts'], env: { TZ }, pool: 'forks' as const },
      })),
      { extends: true, test: { name: 'server', include: ['server/**/*.test.ts'], pool: 'forks', testTimeout: 120_000 } },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          pool: 'forks',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 10_000 } },
        },
      },
    ],
  },
})
