import type { FastifyInstance } from 'fastify'
import type { Settings } from './settings'
import { SetupFault } from './setupFault'

/** If the disk is full or the terminal was closed, only the log is lost. */
export function outliveLog() {
  for (const log of [process.stdout, process.stderr]) log.on('error', () => {})
}

const PORT_FAULTS: Record<string, (settings: Settings) => string> = {
  EADDRINUSE: ({ port }) => `PORT=${port} is in use. Stop the program that uses it, perhaps another Tessaly server, or set another PORT.`,
  EACCES: ({ port }) => `PORT=${port} isn't allowed for this user. Set one above 1023, and use a proxy for port ${port}.`,
  EADDRNOTAVAIL: ({ host }) => `HOST=${host} isn't an address of this machine.`,
  ENOTFOUND: ({ host }) => `HOST=${host} isn't an address of this machine.`,
}

/** How many new connections can wait. If there is no room, the phone gets no answer and only tries again after seconds. */
const BACKLOG = 4096

export async function listen(app: FastifyInstance, settings: Settings) {
  try {
    await app.listen({ port: settings.port, host: settings.host, backlog: BACKLOG })
  } catch (error) {
    const words = PORT_FAULTS[(error as NodeJS.ErrnoException).code ?? '']
    throw words ? new SetupFault(words(settings)) : error
  }
}

/**
 * When the server is told to stop, requests get this long to finish. That is enough to save something, but not to send a film
 * over a slow connection.
 */
const PATIENCE_MS = 5000

export function stopOnSignal(app: FastifyInstance) {
  let isStopping = false
  function stop() {
    // A signal to a group of programs arrives several times: directly, from npm, and from whatever started npm.
    if (isStopping) return
    isStopping = true
    setTimeout(() => app.server.closeAllConnections(), PATIENCE_MS)
    app.close().finally(() => process.exit())
  }
  process.on('SIGTERM', stop)
  process.on('SIGINT', stop)
  // For a service, this signal means that it should read its files again. In a terminal, it means that the window was closed.
  process.on('SIGHUP', () => void (process.stdout.isTTY && stop()))
}
