/** The person didn't want others to see it. */
export class KeptPrivateError extends Error {
  override name = 'KeptPrivateError'

  constructor() {
    super('Nothing was changed.')
  }
}
