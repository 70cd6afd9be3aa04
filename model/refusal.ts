/** The user's request can't be carried out. `message` is shown to the user as it is. */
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
