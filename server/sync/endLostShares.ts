import { pairId } from '@fendles/core/schema/pairId'
import { share_people } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import type { KnownPerson } from '@fendles/core/wire/serverHistory'
import { changeShare, sharesWhere } from '../sharing/shares'
import { NOTES_PRIORITY, ownBucket } from './buckets'
import type { TakeBackContext } from './takeBackRows'

/**
 * Ends the access of people who had been removed from the account's notes and fendles before the server lost that, for
 * example because it was restored from a backup. Those who could only read can't write again.
 */
export function endLostShares(
  { rows, log, after }: TakeBackContext,
  people: readonly KnownPerson[],
): void {
  const known = new Map(people.map(({ id, role }) => [id, role]))
  const bucket = ownBucket(rows.account, share_people.sync?.priority ?? NOTES_PRIORITY)
  const active = Sql`account = ? AND state = 'active'`
  for (const share of sharesWhere(rows.db, active, rows.account)) {
    const id = pairId(share.target, share.member ?? '')
    // The person was invited later.
    if (log.hasChangedAfter(bucket, share_people.name, id, after)) continue
    const role = known.get(id)
    if (role === undefined) {
      const ended_at = Date.now()
      changeShare(rows.db, share, { state: 'removed', ending: 'removed', ended_at })
    } else if (role === 'reader' && share.role !== role) changeShare(rows.db, share, { role })
  }
}
