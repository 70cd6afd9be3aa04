import { commaList } from '../model/commaList'
import { mkdirSync } from 'node:fs'
import { resolve } from 'node:path'

/** Whoever runs the server sets these as environment variables; the README lists them. */
export interface Settings {
  port: number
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
  /** Bytes of pictures that one account may keep. */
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

/** The login of the mail server, which mostly is an address. Without a sender, servers refuse mails or take them for junk. */
function senderOf(mailUrl: string): string {
  if (!URL.canParse(mailUrl)) return ''
  const { username, hostname } = new URL(mailUrl)
  const login = decodeURIComponent(username)
  return login.includes('@') ? login : `${login || 'tessaly'}@${hostname.replace(/^(smtp|mail)\./, '')}`
}

export function readSettings(env: NodeJS.ProcessEnv = process.env): Settings {
  const dataDir = resolve(env.DATA_DIR || 'data')
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  return {
    port: Number(env.PORT || 8080),
    host: env.HOST || '0.0.0.0',
    dataDir,
    timeZone: env.TIME_ZONE || 'Asia/Shanghai',
    sealKey: env.SEAL_KEY || '',
    mailUrl: env.MAIL_URL || '',
    mailFrom: env.MAIL_FROM || senderOf(env.MAIL_URL || ''),
    mailTimeout: 30_000,
    trustProxy: env.TRUST_PROXY === '1',
    allowedOrigins: commaList(env.ALLOWED_ORIGINS),
    tlsCert: env.TLS_CERT || '',
    tlsKey: env.TLS_KEY || '',
    uploadQuota: Number(env.UPLOAD_QUOTA_MB || 2048) * 1024 * 1024,
    wechatAppId: env.WECHAT_APP_ID || '',
    wechatAppSecret: env.WECHAT_APP_SECRET || '',
    qqAppId: env.QQ_APP_ID || '',
    geocoderUrl: env.GEOCODER_URL || '',
    geocoderKey: env.GEOCODER_KEY || '',
    mapTileUrl: env.MAP_TILE_URL || '',
    mapTilesShifted: env.MAP_TILE_SYSTEM?.toLowerCase() === 'gcj02',
    mapCredit: env.MAP_CREDIT || '',
    visionUrl: env.VISION_URL || '',
    visionKey: env.VISION_KEY || '',
    visionModel: env.VISION_MODEL || '',
    visionTimeout: 25_000,
    bookCatalogueUrl: env.BOOK_CATALOGUE_URL || 'https://openlibrary.org',
    bookCoversUrl: env.BOOK_COVERS_URL || 'https://covers.openlibrary.org',
    bookVolumesUrl: env.BOOK_VOLUMES_URL || 'https://www.googleapis.com/books/v1',
    bookVolumesKey: env.BOOK_VOLUMES_KEY || '',
    bookVolumeCoversUrl: env.BOOK_VOLUME_COVERS_URL || 'https://books.google.com/books',
    bookCoverStore: 'archive.org',
    bookTimeout: 10_000,
  }
}
