/** Thrown if a file from someone else's note can't be downloaded. */
export class OriginalUnavailableError extends Error {
  override name = 'OriginalUnavailableError'
}
