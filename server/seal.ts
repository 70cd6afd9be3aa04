import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import { chmodSync, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Encrypts single texts at rest (AES-256-GCM). */
export class Seal {
  private readonly key: Buffer

  constructor(secret: string) {
    this.key = createHash('sha256').update(secret).digest()
  }

  /** The key of the setting, else the one that was drawn into a file only the server reads. */
  static open(folder: string, setting?: string): Seal {
    if (setting) return new Seal(setting)
    const file = join(folder, 'seal.key')
    if (!existsSync(file)) writeFileSync(file, randomBytes(32).toString('hex'), { mode: 0o600, flag: 'wx' })
    chmodSync(file, 0o600)
    return new Seal(readFileSync(file, 'utf8'))
  }

  /** `place` (table and column) is bound in, so that a value can't be moved into another field. */
  close(text: string, place: string): string {
    if (!text) return ''
    const nonce = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', this.key, nonce).setAAD(Buffer.from(place))
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), body]).toString('base64')
  }

  read(sealed: string, place: string): string {
    if (!sealed) return ''
    const bytes = Buffer.from(sealed, 'base64')
    const decipher = createDecipheriv('aes-256-gcm', this.key, bytes.subarray(0, 12)).setAAD(Buffer.from(place))
    decipher.setAuthTag(bytes.subarray(12, 28))
    return Buffer.concat([decipher.update(bytes.subarray(28)), decipher.final()]).toString('utf8')
  }
}
