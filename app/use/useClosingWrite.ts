import { ref } from 'vue'

/** For a sheet that stays as typed until its write to the phone has succeeded. One write at a time. */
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
