import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createTransport } from 'nodemailer'
import type { Settings } from '../settings'

export interface Mail {
  to: string
  subject: string
  text: string
}
export type Mailer = (mail: Mail) => Promise<void>

const KEEP_MS = 10 * 60_000

/**
 * Mails go to the configured server. Without one each mail becomes a file in the data folder's outbox,
 * for whoever runs the server to hand on; it is gone after ten minutes.
 */
export function openMailer(settings: Settings): Mailer {
  if (settings.mailUrl) {
    const transport = createTransport(settings.mailUrl)
    return async (mail) => {
      await transport.sendMail({ from: settings.mailFrom, ...mail })
    }
  }
  const folder = outboxFolder(settings)
  return async ({ to, subject, text }) => {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    sweep(folder)
    const file = join(folder, `${Date.now()}-${randomBytes(4).toString('hex')}.txt`)
    writeFileSync(file, `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 })
    setTimeout(() => rmSync(file, { force: true }), KEEP_MS).unref()
    console.log('A mail waits in the outbox: npm run outbox')
  }
}

export const outboxFolder = (settings: Settings) => join(settings.dataDir, 'outbox')

function sweep(folder: string) {
  for (const name of readdirSync(folder))
    if (Date.now() - statSync(join(folder, name)).mtimeMs > KEEP_MS) rmSync(join(folder, name), { force: true })
}

export function readOutbox(folder: string): string[] {
  try {
    sweep(folder)
    return readdirSync(folder)
      .sort()
      .map((name) => readFileSync(join(folder, name), 'utf8'))
  } catch {
    return []
  }
}
