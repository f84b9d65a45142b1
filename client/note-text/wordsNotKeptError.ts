/** Typing couldn't be saved on this device. Saving is retried, and the cause has already been reported. */
export class TypingNotSavedError extends Error {
  override name = 'WordsNotKeptError'

  constructor(cause: unknown) {
    super('Your latest words could not be saved on this device. Leave the app open.', { cause })
  }
}
