/** The user's request can't be carried out. He sees `message` as it is. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 500,
  ) {
    super(message)
  }
}

/** The record was deleted, or never belonged to this account. The app then reloads what it shows. */
export const GONE = '记录不存在'
