/** A file of another person's note can't come to this device. The message is for the person. */
export class OriginalNotKeptError extends Error {
  override name = 'OriginalNotKeptError'
}
