/** What the user asked for can't be done; `message` is shown to him as it stands. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 500,
  ) {
    super(message)
  }
}
