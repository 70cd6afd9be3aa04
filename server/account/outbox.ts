import { outboxFolder, readOutbox } from './mailer'
import { readSettings } from '../settings'

const mails = readOutbox(outboxFolder(readSettings()))
console.log(mails.length ? mails.join('\n') : 'The outbox is empty.')
