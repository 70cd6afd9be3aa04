import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { startOnTheDay } from './journey'

/** A server in its own process for one test. It can be stopped or killed, and started again with the same records. */
export function realServer() {
  const dataDir = mkdtempSync(join(tmpdir(), 'tessaly-server-'))
  let running: ChildProcess | undefined
  onTestFinished(async () => {
    await server.stop('SIGKILL')
    rmSync(dataDir, { recursive: true, force: true })
  })

  const server = {
    dataDir,
    /** The port is always the same. */
    url: '',
    async start(program = 'dist/server/main.mjs') {
      const PORT = server.url ? new URL(server.url).port : '0'
      running = spawn(process.execPath, [...startOnTheDay, program], {
        env: { ...process.env, DATA_DIR: dataDir, PORT, HOST: '127.0.0.1' },
        stdio: ['ignore', 'pipe', 'inherit'],
      })
      server.url = await new Promise((done) =>
        running!.stdout!.on('data', (text) => {
          const port = /localhost:(\d+)/.exec(String(text))?.[1]
          if (port) done(`http://127.0.0.1:${port}`)
        }),
      )
    },
    async stop(signal: NodeJS.Signals = 'SIGTERM') {
      if (!running || running.exitCode !== null || running.signalCode) return
      const gone = new Promise((done) => running!.once('exit', done))
      running.kill(signal)
      await gone
    },
  }
  return server
}
