import type { SHARING_REFUSALS } from '@fendles/core/wire/sharing'

/** The device chooses the message for each reason. */
export class SharingRefusedError extends Error {
  override name = 'SharingRefusedError'
  constructor(readonly reason: keyof typeof SHARING_REFUSALS) {
    super(`Sharing refused: ${reason}`)
  }
}
