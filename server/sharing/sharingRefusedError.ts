import type { SHARING_REFUSALS } from '@fendles/core/wire/sharing'

/** Why a change of sharing can't be done, for a device that words it. */
export class SharingRefusedError extends Error {
  override name = 'SharingRefusedError'
  constructor(readonly reason: keyof typeof SHARING_REFUSALS) {
    super(`Sharing refused: ${reason}`)
  }
}
