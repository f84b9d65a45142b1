import type { DatabaseSync } from 'node:sqlite'
import type { AccountId } from '@fendles/core/ids/recordId'

/** What it takes to bring the rows of several accounts in line with their shares. */
export type Settling = {
  db: DatabaseSync
  /** One server time for all that changes. */
  now: string
  /** The accounts whose devices have something new to read. */
  touched: Set<AccountId>
}
