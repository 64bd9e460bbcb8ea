/**
 * Ends this program when the npm that started it has gone. npm passes the signal that ends it on to
 * a shell, and the shell to nobody, so a server would stay behind and keep its port.
 */
export function endWithNpm() {
  if (!process.env.npm_lifecycle_event) return
  const parent = process.ppid
  const watch = setInterval(() => {
    if (process.ppid === parent) return
    clearInterval(watch)
    process.kill(process.pid, 'SIGTERM')
  }, 500)
  watch.unref()
}
