import { resolve } from 'node:path'
import type { Rolldown } from 'vite'
import { folders } from '../app/pages.ts'

type Graph = Pick<Rolldown.PluginContext, 'getModuleInfo'>

/** Our modules that are loaded together with this one. */
function modulesOf(id: string, graph: Graph, found = new Set<string>()) {
  if (found.has(id) || id.includes('node_modules')) return found
  found.add(id)
  for (const needed of graph.getModuleInfo(id)?.importedIds ?? []) modulesOf(needed, graph, found)
  return found
}

function fileNames(graph: Graph) {
  const names = new Map<string, string>()
  for (const [name, files] of [
    ['start', ['main']],
    ['background', ['unsentTexts', 'utils/ringing']],
  ] as const)
    for (const id of files.flatMap((file) => [...modulesOf(resolve(`app/${file}.ts`), graph)])) if (!names.has(id)) names.set(id, name)
  const screens = Object.entries(folders).flatMap(([folder, files]) =>
    files.split(' ').map((file) => modulesOf(resolve(`app/${folder}/${file}.vue`), graph)),
  )
  const isForm = (modules: Set<string>) => modules.has(resolve('app/use/edit/edit.ts'))
  const forms = screens.filter(isForm)
  const others = screens.filter((modules) => !isForm(modules))
  const needed = (id: string, by: Set<string>[]) => by.filter((modules) => modules.has(id)).length / by.length
  for (const id of new Set(screens.flatMap((modules) => [...modules]))) {
    if (names.has(id)) continue
    if (needed(id, others) > 0.23) names.set(id, 'parts')
    else if (needed(id, forms) > 0.4 && needed(id, others) < 0.05) names.set(id, 'form')
  }
  return names
}

/**
 * A screen shares some thirty small modules with others. If each were a file, a slow phone would need a fifth of a second for them.
 * So there are four files: for the start of the app, for its work in the background, for what many screens need, and for what forms
 * need besides.
 */
export function sharedFiles(): Rolldown.CodeSplittingGroup[] {
  let names: Map<string, string> | undefined
  // What the start shares with the others belongs to the start.
  return ['start', 'background', 'parts', 'form'].map((name, i) => ({
    debugName: name,
    priority: 3 - i,
    name: (id, graph) => ((names ??= fileNames(graph)).get(id) === name ? name : null),
  }))
}
