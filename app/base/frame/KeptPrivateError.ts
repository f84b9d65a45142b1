/** Thrown if the person declined to make something visible to others. */
export class KeptPrivateError extends Error {
  override name = 'KeptPrivateError'

  constructor() {
    super('Nothing was changed.')
  }
}
