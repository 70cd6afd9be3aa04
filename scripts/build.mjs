import { createHash } from 'node:crypto'
import { accessSync, constants, existsSync, readFileSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join, parse, relative } from 'node:path'
import { brotliCompressSync, constants as zlib } from 'node:zlib'
import { draftOf, putInPlace } from './whole.mjs'

// These are only loaded for a build, so that a start without one is fast.
const esbuild = async (options) => (await import('esbuild')).build(options)
const vite = async (options) => (await import('vite')).build(options)

const builtFile = (entry, folder = 'dist/server') => `${folder}/${parse(entry).name}.mjs`

/** The server, and the file of the thread that it starts. Both must be in the same folder. */
export const SERVER = ['server/main.ts', 'server/books/diary/documentWriter.mjs']

/** Bundles one of our programs, without the packages. Returns the file to run. */
export async function bundle(entry, folder) {
  const outfile = builtFile(entry, folder)
  await esbuild({
    entryPoints: [entry],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    packages: 'external',
    sourcemap: true,
    logLevel: 'warning',
  })
  return outfile
}

const files = (folder) =>
  readdirSync(folder, { withFileTypes: true, recursive: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath ?? entry.path, entry.name))

function compress(folder) {
  for (const file of files(folder)) {
    if (!/\.(js|css|html|svg|json)$/.test(file)) continue
    const text = readFileSync(file)
    if (text.length > 1024) writeFileSync(`${file}.br`, brotliCompressSync(text, { params: { [zlib.BROTLI_PARAM_QUALITY]: 9 } }))
  }
}

const digestOf = (content, how) => createHash('sha256').update(content).digest(how)

/**
 * Builds the service worker with the list of all files that it stores on the phone. The texts among them are also put into a
 * single file, because fetching so many small ones would take minutes on a slow connection. Returns a name for this version of
 * the app.
 */
async function bundleWorker(folder) {
  const texts = {}
  const list = files(folder)
    .sort()
    .map((file) => {
      const path = relative(folder, file)
      const url = path.startsWith('profile/') ? `/prod-api/${path}` : `/${path}`
      const content = readFileSync(file)
      if (/\.(js|css|svg|json)$/.test(path)) texts[url] = content.toString()
      if (path.startsWith('assets/')) return { url, revision: null }
      const digest = digestOf(content, 'base64')
      return { url, revision: digest.slice(0, 8), integrity: `sha256-${digest}` }
    })
  const version = digestOf(JSON.stringify(list), 'hex').slice(0, 16)
  const outfile = `${folder}/worker.js`
  const textsUrl = `/assets/texts-${version}.json`
  writeFileSync(folder + textsUrl, JSON.stringify(texts))
  await esbuild({
    entryPoints: ['app/worker/worker.ts'],
    outfile,
    bundle: true,
    minify: true,
    target: 'es2021',
    define: {
      FILES: JSON.stringify(list),
      TEXTS: `"${textsUrl}"`,
      VERSION: `"tessaly-${version}"`,
      'process.env.NODE_ENV': '"production"',
    },
    logLevel: 'warning',
  })
  return digestOf(readFileSync(outfile), 'hex')
}

/**
 * Lists the files that each screen needs when the app starts with it. The server names them in the page, because the app only learns
 * of them once it runs.
 */
function filesByScreen(output) {
  const files = new Map(output.map((file) => [file.fileName, file]))
  const withImports = (name, found = new Set()) => {
    if (found.has(name)) return found
    found.add(name)
    for (const imported of files.get(name).imports) withImports(imported, found)
    return found
  }
  const filesOf = (...chunks) =>
    [...new Set(chunks.flatMap(({ fileName }) => [...withImports(fileName)]))].flatMap((name) => [
      name,
      ...files.get(name).viteMetadata.importedCss,
    ])
  const byModule = new Map(output.map((file) => [file.facadeModuleId, file]))
  const screens = { '/': filesOf(output.find(({ name }) => name === 'start')) }
  for (const [module, file] of byModule) {
    const path = module && relative('app', module)
    const table = path && byModule.get(`\0virtual:screens/${dirname(path)}`)
    if (table && path.endsWith('.vue')) screens[`/${path.slice(0, -4)}`] = filesOf(table, file)
  }
  return screens
}

/** The folder contains the name of the version, by which servers tell versions apart. */
async function buildTheApp(folder) {
  const { output } = await vite({ logLevel: 'warn', build: { outDir: folder } })
  const name = await bundleWorker(folder)
  compress(folder)
  writeFileSync(`${folder}/.screens`, JSON.stringify(filesByScreen(output)))
  writeFileSync(`${folder}/.version`, name)
}

/** Exists as long as app and server are complete and belong together. Its text identifies the code and the settings. */
const STAMP = 'dist/.built'
export const hasBuild = () => existsSync(STAMP)

export function currentStamp() {
  const sources = ['app', 'model', 'server', 'scripts']
    .flatMap(files)
    .filter((file) => !file.endsWith('.test.ts'))
    .concat('vite.config.ts', 'package-lock.json', 'index.html')
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'))
  return `${sources.length}:${Math.max(...sources.map((file) => statSync(file).mtimeMs))}:${settings.sort().join()}`
}

/** Builds app and server into dist/, unless nothing has changed since the last build. */
export async function build() {
  const stamp = currentStamp()
  if (hasBuild() && readFileSync(STAMP, 'utf8') === stamp) return
  const [app, server] = ['app', 'server'].map(draftOf)
  console.log('Building the app …')
  await buildTheApp(app)
  await Promise.all([...SERVER, 'server/admin.ts', 'server/account/outbox.ts'].map((entry) => bundle(entry, server)))
  rmSync(STAMP, { force: true })
  putInPlace(app, 'dist/app')
  putInPlace(server, 'dist/server')
  writeFileSync(STAMP, stamp)
}

/** The server may run from a folder with code that it can't change. */
function isWritable() {
  try {
    accessSync('dist/server', constants.W_OK)
    return true
  } catch {
    return false
  }
}

/** Returns the program to run. If it can't be built again, that is the existing one. */
export const programOf = async (entry) => (existsSync(builtFile(entry)) && !isWritable() ? builtFile(entry) : bundle(entry))
