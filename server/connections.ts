import type { Server, Socket } from 'node:net'
import { places } from './queues'
import { senderOf } from './senderOf'

/** A browser opens six connections, and a whole school may use one address. */
export const MOST_CONNECTIONS = 2000

/** Closes new connections from an address that already has very many, so that it can't use up all that the system allows. */
export function limitConnections(server: Server) {
  const enter = places(MOST_CONNECTIONS)
  server.on('connection', (socket) => {
    let hasPlace = false
    const leave = enter(senderOf(socket.remoteAddress ?? ''), () => (hasPlace = true))
    socket.once('close', leave)
    if (!hasPlace) socket.destroy()
  })
}

/** What Node's web server keeps with a connection. */
interface WebSocket extends Socket {
  parser?: { onIncoming?: (...request: unknown[]) => number }
  /** The reply that is being sent. */
  _httpMessage: { writableEnded: boolean } | null
}

/** In Node this says that what follows isn't a request. */
const READ_NO_MORE = 2

/**
 * Browsers and proxies wait for a reply before they send the next request over the same connection. Node would read thousands that
 * arrive together before it serves anybody else. So a connection is closed at the second one, and the rest isn't read.
 */
export function refuseRequestsAhead(server: Server, isEncrypted: boolean) {
  server.on(isEncrypted ? 'secureConnection' : 'connection', (socket: WebSocket) => {
    const { parser } = socket
    // A later Node may keep it elsewhere.
    if (!parser?.onIncoming) return
    const read = parser.onIncoming
    let cameWithAnother = false
    parser.onIncoming = (...request) => {
      // A fast browser may have the whole reply before Node knows that it has been sent.
      const isAnswered = socket._httpMessage?.writableEnded ?? true
      if (!isAnswered || cameWithAnother) {
        socket.destroy()
        return READ_NO_MORE
      }
      cameWithAnother = true
      process.nextTick(() => (cameWithAnother = false))
      return read(...request)
    }
  })
}
