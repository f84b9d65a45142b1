import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ChangeSetDetail, ChangeSetSummary } from '@fendles/core/wire/librarian'
import type { AccountRows } from '../../storage/accountRows'
import type { Database } from '../../storage/database'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import { createActWording } from './actWording'
import type { StoredAct } from './proposedAct'

export function createChangeSets(db: Database) {
  const counted = db.prepare(Sql`
    SELECT change_sets.id, source, title, count(*) AS actionCount,
      sum(status = 'proposed') AS openActionCount,
      max(iif(status = 'applied' AND applied_by = 'librarian', applied_at, NULL)) AS doneAt
    FROM change_sets JOIN librarian_acts AS act
      ON act.account = change_sets.account AND act.change_set_id = change_sets.id
    WHERE change_sets.account = :account AND change_sets.id IN (
      SELECT change_set_id FROM librarian_acts WHERE account = :account AND status = 'proposed'
      UNION SELECT change_set_id FROM librarian_acts
        WHERE account = :account AND applied_at > :since AND applied_by = 'librarian')
    GROUP BY change_sets.id ORDER BY change_sets.created_at DESC, change_sets.id DESC`)

  /** Those that wait, and for a day what the last night did by itself. */
  function openSets(account: AccountId): ChangeSetSummary[] {
    const since = isoNow(new Date(Date.now() - DAY_MS))
    const sets = counted.all({ account, since }) as (ChangeSetSummary & { doneAt: string | null })[]
    const lastNight = sets.find(({ doneAt }) => doneAt !== null && doneAt > since)
    return sets
      .filter((set) => set === lastNight || set.openActionCount !== 0)
      .map(({ doneAt, ...set }) => set)
  }
  return openSets
}

export function changeSetDetail(rows: AccountRows, id: string): ChangeSetDetail | null {
  const set = rows.find(change_sets, id)
  if (!set) return null
  const acts = actsOfSet(rows, id)
  const { actForDevice } = createActWording(rows, acts)
  const shape = set.shape && JSON.parse(set.shape)
  return {
    changeSet: { id, source: set.source, title: set.title, status: statusOf(acts), shape },
    actions: acts.map(actForDevice),
  }
}

export function actsOfSet(rows: AccountRows, id: string): StoredAct[] {
  return rows
    .where(librarian_acts, Sql`"change_set_id" = ?`, id)
    .sort((a, b) => a.position - b.position)
}

function statusOf(acts: readonly StoredAct[]): ChangeSetDetail['changeSet']['status'] {
  const has = (...statuses: string[]) => acts.some(({ status }) => statuses.includes(status))
  if (has('proposed')) return 'open'
  return has('applied', 'undone') ? 'done' : 'dismissed'
}
