// npm runs scripts in a shell that ends on a signal without passing it on. So a program ends itself when that shell has gone.
const { ppid } = process
if (process.env.npm_lifecycle_event) {
  const watch = setInterval(() => {
    if (process.ppid === ppid) return
    clearInterval(watch)
    process.kill(process.pid, 'SIGTERM')
  }, 300)
  watch.unref()
}
