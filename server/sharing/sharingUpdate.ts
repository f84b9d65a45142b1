import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import type { Database } from '../storage/database'

/** If a request affects more shared notes than this, they are updated in the background. */
export const MAX_NOTES_IN_REQUEST = 25

export type OwnFendles = { owner: AccountId; ids: readonly FendleId[] }

export type SharingUpdate = {
  db: Database
  now: string
  /** Accounts whose devices must be notified of changes. */
  touched: Set<AccountId>
}
