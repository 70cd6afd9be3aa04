/* Made by the build (vite.config.ts). */

/** For each folder of screens, the function that loads its table of files. */
declare module 'virtual:screens' {
  import type { Component } from 'vue'

  type Files = Record<string, () => Promise<{ default: Component }>>
  const folders: Record<string, () => Promise<{ default: Files }>>
  export default folders
}

/** The names of the drawings for emoji. */
declare module 'virtual:emoji' {
  const drawings: Record<string, string>
  export default drawings
}
