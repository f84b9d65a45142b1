import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import type { Database } from '../storage/database'

/** As many notes as whoever changes them can wait for. */
export const AT_ONCE = 25

/** Some fendles of one owner. */
export type OwnFendles = { owner: AccountId; ids: readonly FendleId[] }

/** What it takes to bring the rows of several accounts in line with their shares. */
export type Settling = {
  db: Database
  /** One server time for all that changes. */
  now: string
  /** The accounts whose devices have something new to read. */
  touched: Set<AccountId>
}
