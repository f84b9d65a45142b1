/** A file from someone else's note can't be downloaded. The message is shown to the person. */
export class OriginalUnavailableError extends Error {
  override name = 'OriginalUnavailableError'
}
