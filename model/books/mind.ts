import { type RecordOf, created, recordKind, text } from '../fields'

/** A row of the recycle bin. The app doesn't save mind maps, so the bin stays empty. */
export const agreementManager = recordKind('agreementManager', { url: text(500, '链接'), info: text(200, '附加信息'), time: created() })

declare module '../kinds' {
  interface Answers {
    listAgreement: RecordOf<typeof agreementManager>[]
  }
}
