import { performance } from 'node:perf_hooks'
import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import type { ChangeSetDetail, ChangeSetSummary } from '@fendles/core/wire/librarian'
import { nextTurn } from '../../jobs/nextTurn'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import type { Database } from '../../storage/database'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import { unfinishedRuns } from '../runs/agentRuns'
import { createActWording } from './actWording'
import { createOpenActCheck } from './createOpenActCheck'
import type { StoredAct } from './proposedAct'

/** How long checking proposals may block the server's event loop before other work gets a turn. */
const SLICE_MS = 5

export function createOpenChangeSetReader(db: Database) {
  const counted = db.prepare(Sql`
    SELECT change_sets.id, source, title, count(*) AS actionCount,
      max(iif(status = 'applied' AND applied_by = 'librarian', applied_at, NULL)) AS doneAt
    FROM change_sets JOIN librarian_acts AS act
      ON act.account = change_sets.account AND act.change_set_id = change_sets.id
    WHERE change_sets.account = :account AND change_sets.id IN (
      SELECT change_set_id FROM librarian_acts WHERE account = :account AND status = 'proposed'
      UNION SELECT change_set_id FROM librarian_acts
        WHERE account = :account AND applied_at > :since AND applied_by = 'librarian')
    GROUP BY change_sets.id ORDER BY change_sets.created_at DESC, change_sets.id DESC`)

  /**
   * Change sets that are being applied, or that still need a decision by the person. For one day,
   * also includes the latest change set that the Librarian applied by itself.
   */
  async function openSets(account: AccountId): Promise<ChangeSetSummary[]> {
    const since = isoNow(new Date(Date.now() - DAY_MS))
    const sets = counted.all({ account, since }) as (ChangeSetSummary & { doneAt: string | null })[]
    const latestDone = sets.find(({ doneAt }) => doneAt !== null && doneAt > since)
    const rows = accountRows(db, account)
    const accepted = actsInRuns(rows)
    const summaries: ChangeSetSummary[] = []
    for (const set of sets) {
      const { doneAt, ...summary } = set
      const { isStillOpen } = createOpenActCheck(rows, set.source)
      const waiting = openActsOfSet(rows, set.id)
      const undecided = waiting.filter(({ id }) => !accepted.has(id))
      const open = await mapWithPauses(undecided, isStillOpen)
      const openActionCount = open.filter(Boolean).length
      const isBeingApplied = undecided.length < waiting.length
      if (set === latestDone || isBeingApplied || openActionCount > 0) {
        summaries.push({ ...summary, openActionCount })
      }
    }
    return summaries
  }
  return openSets
}

async function mapWithPauses<Item, Result>(
  items: readonly Item[],
  work: (item: Item) => Generator<undefined, Result>,
): Promise<Result[]> {
  const results: Result[] = []
  let end = performance.now() + SLICE_MS
  for (const item of items) {
    const steps = work(item)
    let step = steps.next()
    while (!step.done || performance.now() > end) {
      if (performance.now() > end) {
        await nextTurn()
        end = performance.now() + SLICE_MS
      }
      if (!step.done) step = steps.next()
    }
    results.push(step.value)
  }
  return results
}

export async function changeSetDetail(
  rows: AccountRows,
  id: string,
): Promise<ChangeSetDetail | null> {
  const set = rows.find(change_sets, id)
  if (!set) return null
  const acts = await currentActs(rows, id)
  const { actForDevice } = createActWording(rows, acts)
  const shape = set.shape && JSON.parse(set.shape)
  const inRuns = actsInRuns(rows)
  const accepted = acts
    .filter((act) => act.status === 'proposed' && inRuns.has(act.id))
    .map((act) => act.id)
  return {
    changeSet: {
      id,
      source: set.source,
      title: set.title,
      status: statusOf(acts),
      shape,
      accepted,
    },
    actions: await mapWithPauses(acts, function* (act) {
      yield
      return actForDevice(act)
    }),
  }
}

/**
 * The acts of a change set. Proposed acts are returned without the notes that they would no longer
 * move, or as "declined" if they would change nothing.
 */
export function currentActs(rows: AccountRows, setId: string): Promise<StoredAct[]> {
  const { remainderOf } = createOpenActCheck(rows, rows.find(change_sets, setId)?.source ?? '')
  return mapWithPauses(actsOfSet(rows, setId), function* (act) {
    if (act.status !== 'proposed') return act
    const left = yield* remainderOf(act)
    return left ? { ...act, payload: JSON.stringify(left.payload) } : { ...act, status: 'declined' }
  })
}

/** Undecided acts, and accepted acts that haven't been applied yet. */
export function openActsOfSet(rows: AccountRows, id: string): StoredAct[] {
  return actsOfSet(rows, id).filter(({ status }) => status === 'proposed')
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

/** Ids of acts that the person has accepted and that belong to an unfinished run. Some may already be applied. */
function actsInRuns(rows: AccountRows): ReadonlySet<string> {
  const tasks = unfinishedRuns(rows, RUN_KINDS.apply).map(({ task }) => JSON.parse(task ?? ''))
  return new Set(tasks.flatMap(({ actIds }: { actIds: string[] }) => actIds))
}
