// npm runs its scripts in a shell that dies of a signal without handing it on. A program that outlives that shell ends itself.
const { ppid } = process
if (process.env.npm_lifecycle_event) {
  const watch = setInterval(() => {
    if (process.ppid === ppid) return
    clearInterval(watch)
    process.kill(process.pid, 'SIGTERM')
  }, 300)
  watch.unref()
}
