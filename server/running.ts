import type { FastifyInstance } from 'fastify'
import type { Settings } from './settings'
import { SetupFault } from './setupFault'

/** A full disk or a closed terminal takes the log, and nothing else. */
export function outliveLog() {
  for (const log of [process.stdout, process.stderr]) log.on('error', () => {})
}

const PORT_FAULTS: Record<string, (settings: Settings) => string> = {
  EADDRINUSE: ({ port }) => `PORT=${port} is taken: stop the program that listens there, perhaps an earlier Tessaly, or set another PORT.`,
  EACCES: ({ port }) => `PORT=${port} is not for this user: set one from 1024 on, and let a proxy listen on ${port}.`,
  EADDRNOTAVAIL: ({ host }) => `HOST=${host} is no address of this machine.`,
  ENOTFOUND: ({ host }) => `HOST=${host} is no address of this machine.`,
}

/** Connections that wait to be taken in. Of those that find no room, a phone hears nothing, and tries again seconds later. */
const BACKLOG = 4096

export async function listen(app: FastifyInstance, settings: Settings) {
  try {
    await app.listen({ port: settings.port, host: settings.host, backlog: BACKLOG })
  } catch (error) {
    const words = PORT_FAULTS[(error as NodeJS.ErrnoException).code ?? '']
    throw words ? new SetupFault(words(settings)) : error
  }
}

/** What is under way when the server is told to stop gets so long to end: a save does, a film on a slow line doesn't. */
const PATIENCE_MS = 5000

export function stopOnSignal(app: FastifyInstance) {
  let isStopping = false
  function stop() {
    // A signal to a group of programs comes several times: by itself, from npm, and from what watches npm.
    if (isStopping) return
    isStopping = true
    setTimeout(() => app.server.closeAllConnections(), PATIENCE_MS)
    app.close().finally(() => process.exit())
  }
  process.on('SIGTERM', stop)
  process.on('SIGINT', stop)
  // A service is told in this way to read its files anew; in a terminal it means that the window was closed.
  process.on('SIGHUP', () => void (process.stdout.isTTY && stop()))
}
