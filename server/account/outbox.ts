import { findDataFolder } from '../dataFolder'
import { readSettings } from '../settings'
import { orExit } from '../setupFault'
import { outboxFolder, readOutbox } from './mailer'

const settings = await orExit(() => findDataFolder(readSettings()))
const mails = readOutbox(outboxFolder(settings))
console.log(mails.length ? mails.join('\n') : 'The outbox is empty.')
