import { type RecordOf, created, recordKind, text } from '../fields'

/** A row of the recycle bin. Maps aren't kept, so nothing in the app puts one there. */
export const agreementManager = recordKind('agreementManager', { url: text(500, '链接'), info: text(200, '附加信息'), time: created() })

declare module '../kinds' {
  interface Answers {
    listAgreement: RecordOf<typeof agreementManager>[]
  }
}
