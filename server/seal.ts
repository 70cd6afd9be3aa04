import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'

/** Encrypts single texts for storage (AES-256-GCM). */
export class Seal {
  private readonly keys: Buffer[]

  /**
   * Blanks and line breaks around the secret are ignored. Texts that were encrypted with them can still be read. `bound` has the
   * first names of places that were renamed.
   */
  constructor(
    secret: string,
    private readonly bound: ReadonlyMap<string, string> = new Map(),
  ) {
    this.keys = [...new Set([secret.trim(), secret])].map((text) => createHash('sha256').update(text).digest())
  }

  private nameOf(place: string): Buffer {
    return Buffer.from(this.bound.get(place) ?? place)
  }

  /**
   * Encrypts a text. `place` is its table and column, and is part of the encryption, so that the value is useless in any other
   * field.
   */
  close(text: string, place: string): string {
    if (!text) return ''
    const nonce = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', this.keys[0]!, nonce).setAAD(this.nameOf(place))
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), body]).toString('base64')
  }

  /** Decrypts a text. Undefined if it is damaged or was encrypted with another key. */
  read(sealed: string, place: string): string | undefined {
    if (!sealed) return ''
    const bytes = Buffer.from(sealed, 'base64')
    for (const key of this.keys)
      try {
        const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12), { authTagLength: 16 }).setAAD(this.nameOf(place))
        decipher.setAuthTag(bytes.subarray(12, 28))
        return Buffer.concat([decipher.update(bytes.subarray(28)), decipher.final()]).toString('utf8')
      } catch {
        // It doesn't fit this key.
      }
    return undefined
  }
}
