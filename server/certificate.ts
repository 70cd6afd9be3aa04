import { readFileSync, unwatchFile, watchFile } from 'node:fs'
import type { Server } from 'node:https'
import { createSecureContext } from 'node:tls'
import type { Settings } from './settings'
import { SetupFault } from './setupFault'

type Files = Pick<Settings, 'tlsCert' | 'tlsKey'>

function read(name: string, path: string): Buffer {
  try {
    return readFileSync(path)
  } catch (error) {
    throw new SetupFault(`${name}: ${path} can't be read (${(error as NodeJS.ErrnoException).code}).`)
  }
}

export function readCertificate({ tlsCert, tlsKey }: Files) {
  const pair = { cert: read('TLS_CERT', tlsCert), key: read('TLS_KEY', tlsKey) }
  try {
    createSecureContext(pair)
  } catch (error) {
    const reason = (error as Error).message.split(':').pop()
    throw new SetupFault(`TLS_CERT and TLS_KEY have to be a certificate and its key in PEM format (${reason}).`)
  }
  return pair
}

/** Uses a renewed certificate from the next connection on. Returns a function that stops this. */
export function followCertificate(server: Server, files: Files, interval = 10_000): () => void {
  function renew() {
    try {
      server.setSecureContext(readCertificate(files))
      console.log('The renewed certificate is in use.')
    } catch (error) {
      // When only one of the two files has been replaced, they don't match. The second change calls this again.
      console.error(`The renewed certificate can't be used, so the previous one stays: ${(error as Error).message}`)
    }
  }
  const paths = [files.tlsCert, files.tlsKey]
  for (const path of paths) watchFile(path, { interval, persistent: false }, renew)
  process.on('SIGHUP', renew)
  return () => {
    for (const path of paths) unwatchFile(path, renew)
    process.off('SIGHUP', renew)
  }
}
