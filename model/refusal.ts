/** What the user asked for can't be done; `message` is shown to him as it stands. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 500,
  ) {
    super(message)
  }
}

/** Said of a record that was deleted, or never was this account's: the app then loads anew what it shows. */
export const GONE = '记录不存在'
