import { homedir } from 'node:os'
import { resolve } from 'node:path'
import { commaList } from '../model/commaList'
import { SetupFault } from './setupFault'

/** The operator sets these as environment variables. The README lists them. */
export interface Settings {
  port: number
  /** If it is empty, the server uses all addresses of the machine, including IPv6. */
  host: string
  dataDir: string
  timeZone: string
  sealKey: string
  mailUrl: string
  mailFrom: string
  /** In milliseconds. It must be less than the app waits. */
  mailTimeout: number
  trustProxy: boolean
  allowedOrigins: string[]
  tlsCert: string
  tlsKey: string
  /** How many bytes of texts and pictures an account may store. */
  uploadQuota: number
  wechatAppId: string
  wechatAppSecret: string
  qqAppId: string
  /** A map service that finds the name of a position. */
  geocoderUrl: string
  geocoderKey: string
  /** The address of the map's tiles, whether they are drawn in GCJ-02, and the credit line. */
  mapTileUrl: string
  mapTilesShifted: boolean
  mapCredit: string
  /** A vision model that recognises food. */
  visionUrl: string
  visionKey: string
  visionModel: string
  /** In milliseconds. It must be less than the app waits once it has sent the picture. */
  visionTimeout: number
  /** The public book catalogue and a second books service, and where each has its covers. */
  bookCatalogueUrl: string
  bookCoversUrl: string
  bookVolumesUrl: string
  bookVolumesKey: string
  bookVolumeCoversUrl: string
  /** The catalogue has most covers on this host and its subdomains, and redirects there. */
  bookCoverStore: string
  /** In milliseconds. */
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

/** Replaces the home folder in a path. In files with settings there is no shell to do this. */
function pathOf(env: Env, name: string, usual = ''): string {
  const path = (env[name] || usual).replace(/^(~|\$HOME|\$\{HOME\})(?=\/|$)/, homedir)
  if (/^[~$]/.test(path)) throw new SetupFault(`${name}=${path} has to be the full path of a folder or file.`)
  return path
}

/** The origin of an address, as browsers send it: without a path and without the default port. */
function originOf(address: string): string {
  // Browsers call a page in the phone's own files "null".
  if (address === 'null') return address
  const { protocol = '', host = '', pathname = '', search = '', hash = '' } = URL.canParse(address) ? new URL(address) : {}
  if (host && /^\/?$/.test(pathname + search + hash)) return `${protocol}//${host}`
  throw new SetupFault(`ALLOWED_ORIGINS: ${address} has to be an address without a path, such as https://app.example.com.`)
}

/** The time zone in the system's spelling. Node.js treats any other spelling as UTC. */
function zoneOf({ TIME_ZONE = '' }: Env): string {
  try {
    return new Intl.DateTimeFormat('en', { timeZone: TIME_ZONE || 'Asia/Shanghai' }).resolvedOptions().timeZone
  } catch {
    throw new SetupFault(`TIME_ZONE=${TIME_ZONE} isn't a time zone. Use a name such as Asia/Shanghai.`)
  }
}

/** Whether the address has a host, and its user name and password can be decoded. */
function isWhole(address: string): boolean {
  try {
    const { host, username, password } = new URL(address)
    decodeURIComponent(username + password)
    return host !== ''
  } catch {
    return false
  }
}

/** An address that may contain a password or a key, so the error message doesn't repeat it. */
function addressOf(env: Env, name: string, schemes: readonly string[], usual = ''): string {
  const address = env[name] || usual
  // The address of a map's tiles has placeholders, which aren't valid in an address.
  const filled = address.replace(/[{}]/g, '')
  // A # or / in the password would end the address before its host, and a part of the password would be used as the host.
  const isCut = schemes.includes('smtps') && /:\/\/.*[/?#].*@/.test(address)
  if (!address || (isWhole(filled) && !isCut && schemes.some((scheme) => address.startsWith(`${scheme}://`)))) return address
  const hint = address.includes('@') ? ' In the password, write @ # / as %40 %23 %2F, and % as %25.' : ''
  throw new SetupFault(`${name} has to be a complete address that begins with ${schemes.join(':// or ')}://.${hint}`)
}

/**
 * The login for the mail server, which is usually a mail address. Without a sender, servers refuse mails or treat them as spam.
 */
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
  if (!env.TLS_CERT !== !env.TLS_KEY) throw new SetupFault('Set both TLS_CERT and TLS_KEY, or neither.')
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
