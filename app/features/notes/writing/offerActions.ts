import { appLog } from '@fendles/app/base/frame/appLog'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  dismissKeepOffer,
  type KeepOfferMark,
  markKeepOffer,
} from '@fendles/client/writes/notes/keepOffers'
import { failure } from '@fendles/core/wording/failure'

/**
 * Records that the person has seen an offer to add text to a note, or the hint about it. Failures are only logged: at
 * worst, the hint appears again.
 */
export function markOffer(client: LibraryClient, mark: KeepOfferMark): void {
  client
    .write(markKeepOffer, mark)
    .catch((error) => appLog.error('keep_offer.mark', { cause: String(error) }))
}

export function dismissOffer(client: LibraryClient, offerId: string): void {
  const failed = failure({ verb: 'dismiss', object: 'that' })
  void succeedsOrShowsError(client.write(dismissKeepOffer, offerId), failed)
}
