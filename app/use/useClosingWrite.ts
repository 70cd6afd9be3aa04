import { ref } from 'vue'

/** `useSave` for a sheet that is asked as a question: it stays as typed until its write has succeeded. One write at a time. */
export function useClosingWrite(close: () => void) {
  const busy = ref(false)
  async function write(run: () => Promise<boolean>) {
    if (busy.value) return
    busy.value = true
    if (await run()) close()
    else busy.value = false
  }
  return { busy, write }
}
