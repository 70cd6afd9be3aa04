import { readdirSync, statSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { brotliCompressSync, constants } from 'node:zlib'
import { build as esbuild } from 'esbuild'
import { build as vite } from 'vite'

/** Bundles a program of ours; packages stay outside. Answers the file to run. */
export async function bundle(entry, folder = 'dist/server') {
  const outfile = `${folder}/${entry.replace(/^.*\//, '').replace(/\.ts$/, '.mjs')}`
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
    if (text.length > 1024) writeFileSync(`${file}.br`, brotliCompressSync(text, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }))
  }
}

/** Builds app and server into dist/, unless nothing has changed since the last time. */
export async function build() {
  const sources = ['app', 'model', 'server', 'scripts']
    .flatMap(files)
    .filter((file) => !file.endsWith('.test.ts'))
    .concat('vite.config.ts', 'package-lock.json', 'index.html')
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'))
  const stamp = `${sources.length}:${Math.max(...sources.map((file) => statSync(file).mtimeMs))}:${settings.sort().join()}`
  const stampFile = 'dist/.built'
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return
  await vite({ logLevel: 'warn' })
  compress('dist/app')
  await bundle('server/main.ts')
  mkdirSync('dist', { recursive: true })
  writeFileSync(stampFile, stamp)
}
