import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { resolve } from 'node:path'
import vue from '@vitejs/plugin-vue'
import coreJs from 'core-js/package.json' with { type: 'json' }
import missing from 'core-js-compat'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { iconColorTables } from './app/common/iconColorTables.ts'
import { glyphs } from './app/components/glyphs.ts'
import { drawings } from './app/components/drawings.ts'
import { sharedFiles } from './scripts/sharedFiles.ts'
import { unmixedForOlderPhones } from './scripts/unmixed.ts'
import { namedWidths } from './scripts/widths.ts'
import { folders } from './app/pages.ts'
import { iconRows } from './server/common/iconCatalogue.ts'
import { ICONS, OLD_ICONS } from './model/books/sport/icons.ts'
import { tiles, viewParts } from './model/tiles.ts'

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

function outlineOf(set: IconSet, name: string) {
  const outline = /^<path fill="currentColor" d="([^"]+)"\/>$/.exec(iconOf(set, name).body)?.[1]
  if (!outline) throw new Error(`The glyph "${name}" is more than one outline`)
  return outline
}

/** The names of the drawings for the emoji that records use as pictures. */
function emojiDrawings(): Record<string, string> {
  const names: Record<string, string> = require('@iconify-json/fluent-emoji-flat/chars.json')
  const codeOf = (emoji: string) => Array.from(emoji.replace('\uFE0F', ''), (sign) => sign.codePointAt(0)!.toString(16)).join('-')
  return Object.fromEntries(
    [...iconColorTables.icons, ...ICONS, ...Object.values(OLD_ICONS)].map((emoji) => [emoji, names[codeOf(emoji)]!]),
  )
}

/** Only ships the drawings that are in use: one file with all glyphs, and a file for each picture. */
function pictures(): Plugin {
  const phosphor = iconSet('ph')
  const tileGlyphs = [...tiles, ...viewParts].map(([, , glyph]) => `${glyph}-fill`)
  // The outlines are stored by name and not as an SVG document, which a slow phone would need a tenth of a second to build.
  const sheet = JSON.stringify(
    Object.fromEntries([...new Set([...glyphs, ...tileGlyphs])].map((name) => [name, outlineOf(phosphor, name)])),
  )
  // The name contains a digest, so the browser can cache the file. A glyph that is drawn for the first time then needs no request
  // and is also there offline.
  const sheetName = `assets/glyphs-${createHash('sha256').update(sheet).digest('hex').slice(0, 8)}.json`
  const EMOJI = 'virtual:emoji'
  const emoji = emojiDrawings()
  // A very thin light outline, which can't be seen in the light themes. Without it, dark drawings can't be seen at night.
  const edge = 'stroke="#fff" stroke-opacity=".6" stroke-width="1.4" stroke-linejoin="round"'
  const picture = (set: IconSet, name: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${set.width ?? 32} ${set.height ?? 32}"><style>*{vector-effect:non-scaling-stroke}</style><defs><g id="a">${iconOf(set, name).body}</g></defs><use href="#a" ${edge}/><use href="#a"/></svg>`
  return {
    name: 'pictures',
    config: () => ({ define: { 'import.meta.env.VITE_GLYPHS': JSON.stringify(`/${sheetName}`) } }),
    resolveId: (id) => (id === EMOJI ? `\0${id}` : undefined),
    load: (id) => (id === `\0${EMOJI}` ? `export default ${JSON.stringify(emoji)}` : undefined),
    configureServer(server) {
      const set = iconSet('fluent-emoji-flat')
      server.middlewares.use((request, response, next) => {
        const name = /\/profile\/icon\/([\w-]+)\.svg/.exec(request.url ?? '')?.[1]
        const isSheet = request.url === `/${sheetName}`
        if (!name && !isSheet) return next()
        response.setHeader('content-type', isSheet ? 'application/json' : 'image/svg+xml')
        response.end(isSheet ? sheet : picture(set, name!))
      })
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: sheetName, source: sheet })
      const set = iconSet('fluent-emoji-flat')
      for (const name of new Set([...iconRows.map((row) => row.drawing), ...drawings, ...Object.values(emoji)]))
        this.emitFile({ type: 'asset', fileName: `profile/icon/${name}.svg`, source: picture(set, name) })
    },
  }
}

/** The oldest browsers in which everything works. The README names them, too. */
const OLDEST = { ios: '15.4', chrome: '108' }

/**
 * The build converts syntax for older phones. The functions that they lack come from core-js, in a file that only they load. A
 * browser that has the newest function of ES2024 has them all. `lib` in tsconfig.json doesn't allow any later ones.
 */
function missingFunctions(): Plugin {
  const NAME = 'virtual:missing-functions'
  return {
    name: 'missing-functions',
    apply: 'build',
    buildStart() {
      this.emitFile({ type: 'chunk', id: NAME, name: 'missingFunctions' })
    },
    resolveId: (id) => (id === NAME ? `\0${id}` : undefined),
    load(id) {
      if (id !== `\0${NAME}`) return
      const { list } = missing({ targets: OLDEST, modules: 'core-js/stable', version: coreJs.version })
      return [...list.map((name) => `core-js/modules/${name}.js`), '/app/shell/inert.ts'].map((file) => `import '${file}'`).join('\n')
    },
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle }) {
        const { fileName } = Object.values(bundle!).find((part) => part.name === 'missingFunctions')!
        // The script is written into the page while that is being read, so it runs before the scripts after it.
        const children = `Promise.withResolvers || document.write('<script type="module" src="/${fileName}"><\\/script>')`
        return [{ tag: 'script', children, injectTo: 'head-prepend' }]
      },
    },
  }
}

/**
 * Browsers only compile a function when it is first called, and the first key press in a text calls hundreds. With this mark they
 * compile the editor's whole file while it arrives, without blocking the page.
 */
const editorCompiledAhead = (): Plugin => ({
  name: 'editor-compiled-ahead',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      for (const file of Object.values(bundle))
        if (file.type === 'chunk' && file.moduleIds.some((id) => id.includes('/prosemirror-view/')))
          file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
    },
  },
})

/**
 * Says where the file of each screen is, in a small table for each folder. A single table for all screens, with the files that
 * each one needs, would be a quarter of the first screen's JavaScript and grow with every book.
 */
function screens(): Plugin {
  const NAME = 'virtual:screens'
  // The lock and the home grid come with the app itself.
  const atHand = ['pages/common/lock', 'pages/index/index']
  return {
    name: 'screens',
    resolveId: (id) => (id.startsWith(NAME) ? `\0${id}` : undefined),
    load(id) {
      if (!id.startsWith(`\0${NAME}`)) return
      const folder = id.slice(NAME.length + 2)
      if (!folder) return `export default {${Object.keys(folders).map((each) => `'/${each}': () => import('${NAME}/${each}')`)}}`
      const files = folders[folder as keyof typeof folders].split(' ').map((name) => `${folder}/${name}`)
      return `export default {${files.flatMap((file) => (atHand.includes(file) ? [] : `'/${file}': () => import('/app/${file}.vue')`))}}`
    },
  }
}

const zones = ['Asia/Shanghai', 'America/New_York']

export default defineConfig({
  plugins: [vue(), pictures(), screens(), missingFunctions(), editorCompiledAhead()],
  resolve: { alias: { '@model': resolve('model'), '@': resolve('app') } },
  // Not in node_modules, which several work trees may share.
  cacheDir: 'dist/cache',
  publicDir: 'app/public',
  css: { postcss: { plugins: [namedWidths, unmixedForOlderPhones] } },
  build: {
    outDir: 'dist/app',
    emptyOutDir: true,
    target: Object.entries(OLDEST).map((pair) => pair.join('')),
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    chunkSizeWarningLimit: 800,
    // On a slow machine, it would otherwise warn that it is slow.
    rolldownOptions: { output: { codeSplitting: { groups: sharedFiles() } }, checks: { bundlerTimings: false } },
  },
  test: {
    // Each journey runs a server and a browser in addition to its own process.
    maxWorkers: 4,
    // A busy machine may need long for something that is usually there at once.
    expect: { poll: { timeout: 10_000 } },
    projects: [
      ...zones.map((TZ) => ({
        extends: true as const,
        test: { name: TZ, include: ['{model,app}/**/*.test.ts'], env: { TZ }, pool: 'forks' as const },
      })),
      {
        extends: true,
        test: { name: 'server', include: ['server/**/*.test.ts'], pool: 'forks', testTimeout: 120_000, hookTimeout: 120_000 },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          globalSetup: 'scripts/beforeJourneys.mjs',
          pool: 'forks',
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
