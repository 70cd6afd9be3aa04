import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createTransport } from 'nodemailer'
import { Refusal } from '../../model/refusal'
import type { Settings } from '../settings'

export interface Mail {
  to: string
  subject: string
  text: string
}
/** Throws a `Refusal` if the address is wrong, and another error if the mail couldn't be sent. */
export type Mailer = (mail: Mail) => Promise<void>

interface SendError {
  code?: string
  message?: string
  /** The message of OpenSSL, without the positions in its code. */
  reason?: string
  command?: string
  responseCode?: number
  response?: string
}
/** The address was refused for good, and not because this server isn't allowed to send there ("5.7.1 relay access denied"). */
const isUnknownRecipient = ({ command, responseCode = 0, response = '' }: SendError) =>
  command === 'RCPT TO' && responseCode >= 500 && !/\b5\.7\.\d|relay/i.test(response)

const FAULTS: [RegExp, string][] = [
  [/certificate|altnames/i, "the mail server's certificate isn't trusted. NODE_EXTRA_CA_CERTS takes the file of an authority of your own."],
  [/^\w+ CONN /, "the mail server in MAIL_URL can't be reached. smtps:// is for port 465, smtp:// for 587 and 25."],
  [/^EAUTH /, 'the mail server refuses the name or password in MAIL_URL.'],
  [/^EENVELOPE MAIL FROM .* 530 /, 'the mail server wants a name and password in MAIL_URL.'],
  [/^EENVELOPE MAIL FROM /, 'the mail server refuses the sender in MAIL_FROM.'],
  [/^EENVELOPE /, 'the mail server takes nothing for this recipient. It may want a name and password in MAIL_URL.'],
]

/**
 * Says in the log what the operator can do about it. Only the reason for a lost connection is quoted, because other messages may
 * contain the recipient.
 */
export function mailFaultOf({ code = 'unknown', command = '', message = '', reason = message }: SendError): string {
  const words = FAULTS.find(([error]) => error.test(`${code} ${command} ${message}`))?.[1]
  return `A mail could not be sent (${command === 'CONN' ? reason : code})${words ? `: ${words}` : '.'}`
}

const KEEP_MS = 10 * 60_000

/**
 * Sends mails through the configured server. Without one, each mail becomes a file in the outbox of the data folder, so that the
 * operator can pass it on. It is deleted after ten minutes.
 */
export function openMailer(settings: Settings): Mailer {
  if (settings.mailUrl) {
    const transport = createTransport({ url: settings.mailUrl, connectionTimeout: settings.mailTimeout / 2 })
    return async (mail) => {
      try {
        await transport.sendMail({ from: settings.mailFrom, ...mail })
      } catch (error) {
        throw isUnknownRecipient(error as SendError) ? new Refusal('这个邮箱地址无法收信，请检查后重试') : error
      }
    }
  }
  const folder = outboxFolder(settings)
  return async ({ to, subject, text }) => {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    sweep(folder)
    const file = join(folder, `${Date.now()}-${randomBytes(4).toString('hex')}.txt`)
    writeFileSync(file, `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 })
    setTimeout(() => rmSync(file, { force: true }), KEEP_MS).unref()
    console.log('There is a new mail in the outbox. To read it: npm run outbox')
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
