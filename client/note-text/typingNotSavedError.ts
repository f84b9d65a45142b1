/** Saving is retried while the library is open. */
export class TypingNotSavedError extends Error {
  override name = 'TypingNotSavedError'

  constructor(cause: unknown) {
    super('Your latest changes could not be saved on this device. Keep the app open.', { cause })
  }
}
