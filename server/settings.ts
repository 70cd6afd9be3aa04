import { homedir } from 'node:os'
import { resolve } from 'node:path'
import { commaList } from '../model/commaList'
import { SetupFault } from './setupFault'

/** Whoever runs the server sets these as environment variables; the README lists them. */
export interface Settings {
  port: number
  /** Empty for all addresses of the machine, IPv6 among them where it has any. */
  host: string
  dataDir: string
  timeZone: string
  sealKey: string
  mailUrl: string
  mailFrom: string
  /** Milliseconds; less than the app waits. */
  mailTimeout: number
  trustProxy: boolean
  allowedOrigins: string[]
  tlsCert: string
  tlsKey: string
  /** Bytes that one account may keep, in texts and pictures. */
  uploadQuota: number
  wechatAppId: string
  wechatAppSecret: string
  qqAppId: string
  /** A map service that names positions. */
  geocoderUrl: string
  geocoderKey: string
  /** Where the phone fetches a map's tiles, whether they are drawn in GCJ-02, and whose they are. */
  mapTileUrl: string
  mapTilesShifted: boolean
  mapCredit: string
  /** A vision model that recognises food. */
  visionUrl: string
  visionKey: string
  visionModel: string
  /** Milliseconds; less than the app waits, which has sent the picture by then. */
  visionTimeout: number
  /** The public book catalogue and a second books service, and where each keeps its covers. */
  bookCatalogueUrl: string
  bookCoversUrl: string
  bookVolumesUrl: string
  bookVolumesKey: string
  bookVolumeCoversUrl: string
  /** The catalogue keeps most covers elsewhere, and redirects there: to this host and those below it. */
  bookCoverStore: string
  /** Milliseconds. */
  bookTimeout: number
}

type Env = NodeJS.ProcessEnv

function wholeNumber(env: Env, name: string, usual: number, most: number): number {
  const number = Number(env[name] || usual)
  if (Number.isInteger(number) && number >= 0 && number <= most) return number
  throw new SetupFault(`${name}=${env[name]} has to be a whole number up to ${most}.`)
}

const YES = ['1', 'true', 'yes', 'on']
const NO = ['', '0', 'false', 'no', 'off']
function isOn(env: Env, name: string): boolean {
  const word = (env[name] ?? '').trim().toLowerCase()
  if (YES.includes(word) || NO.includes(word)) return YES.includes(word)
  throw new SetupFault(`${name}=${env[name]} has to be 1 or 0.`)
}

/** Files that name settings hand on the home folder as it was written, where a shell would fill it in. */
function pathOf(env: Env, name: string, usual = ''): string {
  const path = (env[name] || usual).replace(/^(~|\$HOME|\$\{HOME\})(?=\/|$)/, homedir)
  if (/^[~$]/.test(path)) throw new SetupFault(`${name}=${path} has to be a folder's or file's whole path.`)
  return path
}

/** As browsers name the page that asks: without a path, and without the usual port. */
function originOf(address: string): string {
  // That is what they call a page among a phone's own files.
  if (address === 'null') return address
  const { protocol = '', host = '', pathname = '', search = '', hash = '' } = URL.canParse(address) ? new URL(address) : {}
  if (host && /^\/?$/.test(pathname + search + hash)) return `${protocol}//${host}`
  throw new SetupFault(`ALLOWED_ORIGINS: ${address} has to be an address without a path, such as https://app.example.com.`)
}

/** The zone as the system spells it: Node.js takes any other spelling for Greenwich. */
function zoneOf({ TIME_ZONE = '' }: Env): string {
  try {
    return new Intl.DateTimeFormat('en', { timeZone: TIME_ZONE || 'Asia/Shanghai' }).resolvedOptions().timeZone
  } catch {
    throw new SetupFault(`TIME_ZONE=${TIME_ZONE} is no time zone: it takes a name such as Asia/Shanghai.`)
  }
}

/** It has a host, and its name and password can be read. */
function isWhole(address: string): boolean {
  try {
    const { host, username, password } = new URL(address)
    decodeURIComponent(username + password)
    return host !== ''
  } catch {
    return false
  }
}

/** An address that may hold a password or a key, so the complaint doesn't repeat it. */
function addressOf(env: Env, name: string, schemes: readonly string[], usual = ''): string {
  const address = env[name] || usual
  // A map's tiles have places to fill in, which stand in no address.
  const filled = address.replace(/[{}]/g, '')
  // A # or / in the password ends the address before its host, and what stands there would be taken for it.
  const isCut = schemes.includes('smtps') && /:\/\/.*[/?#].*@/.test(address)
  if (!address || (isWhole(filled) && !isCut && schemes.some((scheme) => address.startsWith(`${scheme}://`)))) return address
  const hint = address.includes('@') ? ' Characters such as @ # / in its password are written %40 %23 %2F, and % itself %25.' : ''
  throw new SetupFault(`${name} has to be a whole address that begins with ${schemes.join(':// or ')}://.${hint}`)
}

/** The login of the mail server, which mostly is an address. Without a sender, servers refuse mails or take them for junk. */
function mailSenderOf(mailUrl: string): string {
  if (!URL.canParse(mailUrl)) return ''
  const { username, hostname } = new URL(mailUrl)
  const login = decodeURIComponent(username)
  return login.includes('@') ? login : `${login || 'tessaly'}@${hostname.replace(/^(smtp|mail)\./, '')}`
}

export function readSettings(env: Env = process.env): Settings {
  const web = (name: string, usual?: string) => addressOf(env, name, ['https', 'http'], usual)
  const tiles = (env.MAP_TILE_SYSTEM || 'wgs84').toLowerCase().replace(/[^a-z\d]/g, '')
  if (!['wgs84', 'gcj02'].includes(tiles)) throw new SetupFault(`MAP_TILE_SYSTEM=${env.MAP_TILE_SYSTEM} has to be wgs84 or gcj02.`)
  if (!env.TLS_CERT !== !env.TLS_KEY) throw new SetupFault('TLS_CERT and TLS_KEY go together: set both, or neither.')
  return {
    port: wholeNumber(env, 'PORT', 8080, 65_535),
    host: env.HOST || '',
    dataDir: resolve(pathOf(env, 'DATA_DIR', 'data')),
    timeZone: zoneOf(env),
    sealKey: env.SEAL_KEY || '',
    mailUrl: addressOf(env, 'MAIL_URL', ['smtps', 'smtp']),
    mailFrom: env.MAIL_FROM || mailSenderOf(env.MAIL_URL || ''),
    mailTimeout: 30_000,
    trustProxy: isOn(env, 'TRUST_PROXY'),
    allowedOrigins: commaList(env.ALLOWED_ORIGINS).map(originOf),
    tlsCert: pathOf(env, 'TLS_CERT'),
    tlsKey: pathOf(env, 'TLS_KEY'),
    uploadQuota: wholeNumber(env, 'UPLOAD_QUOTA_MB', 2048, 1e9) * 1024 * 1024,
    wechatAppId: env.WECHAT_APP_ID || '',
    wechatAppSecret: env.WECHAT_APP_SECRET || '',
    qqAppId: env.QQ_APP_ID || '',
    geocoderUrl: web('GEOCODER_URL'),
    geocoderKey: env.GEOCODER_KEY || '',
    mapTileUrl: web('MAP_TILE_URL'),
    mapTilesShifted: tiles === 'gcj02',
    mapCredit: env.MAP_CREDIT || '',
    visionUrl: web('VISION_URL'),
    visionKey: env.VISION_KEY || '',
    visionModel: env.VISION_MODEL || '',
    visionTimeout: 25_000,
    bookCatalogueUrl: web('BOOK_CATALOGUE_URL', 'https://openlibrary.org'),
    bookCoversUrl: web('BOOK_COVERS_URL', 'https://covers.openlibrary.org'),
    bookVolumesUrl: web('BOOK_VOLUMES_URL', 'https://www.googleapis.com/books/v1'),
    bookVolumesKey: env.BOOK_VOLUMES_KEY || '',
    bookVolumeCoversUrl: web('BOOK_VOLUME_COVERS_URL', 'https://books.google.com/books'),
    bookCoverStore: 'archive.org',
    bookTimeout: 10_000,
  }
}
