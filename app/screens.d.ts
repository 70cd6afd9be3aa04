/** Made by the build (vite.config.ts): for each folder of screens, the way to its table of files. */
declare module 'virtual:screens' {
  import type { Component } from 'vue'

  type Files = Record<string, () => Promise<{ default: Component }>>
  const folders: Record<string, () => Promise<{ default: Files }>>
  export default folders
}
