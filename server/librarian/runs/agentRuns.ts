/*
 * Keeps the record of each Librarian run from start to finish and turns stored rows into what
 * devices receive. A run is inserted as running, gains progress in its summary through
 * `updateRun`, and is closed by `endRun`, which sets `finished_at`. That column, not `status`,
 * decides whether a run counts as unfinished, so a run left without it goes on blocking new ones
 * of its kind.
 */
import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { AgentRun } from '@fendles/core/wire/agentRuns'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import type { Database } from '../../storage/database'
import { agent_runs } from '../../storage/serverTables'

type RunSummary = NonNullable<AgentRun['summary']>

type NewRun = { kind: string; trigger: string; summary: RunSummary; task?: unknown }

const MAX_LISTED = 50

/** The caller must end the run, even after an error. */
export function startRun(rows: AccountRows, { kind, trigger, summary, task }: NewRun): string {
  const id = newId()
  const row = { id, kind, trigger, status: 'running', summary, task: task ?? null }
  rows.insert(agent_runs, { ...row, started_at: isoNow() })
  return id
}

export function updateRun(rows: AccountRows, id: string, news: RunSummary): void {
  const run = rows.find(agent_runs, id)
  if (!run) return
  // News overwrites earlier keys at the top level and leaves the others: `{ phase: 'looking',
  // edgesDone: 0 }` followed by `{ phase: 'writing' }` keeps `edgesDone`. The heartbeat comes
  // last, so news can't replace it.
  const summary = { ...JSON.parse(run.summary), ...news, heartbeatAt: isoNow() }
  rows.update(agent_runs, id, { summary })
}

export function endRun(
  rows: AccountRows,
  id: string,
  { status, ...news }: RunSummary & { status: 'succeeded' | 'partial' | 'failed' },
): void {
  // `status` goes to its own column, so only the rest is merged into the summary.
  updateRun(rows, id, news)
  rows.update(agent_runs, id, { status, finished_at: isoNow() })
}

/** Ends runs that have no job any more. Otherwise nobody could start another run. */
export function endLostRuns(db: Database): void {
  // A job in the state `given_up` doesn't count, so its run is ended as failed too.
  const lost = db.prepare(Sql`SELECT account, id FROM agent_runs WHERE finished_at IS NULL
    AND NOT EXISTS (SELECT 1 FROM jobs WHERE jobs.account = agent_runs.account
      AND subject = id AND state <> 'given_up')`)
  for (const { account, id } of lost.all()) {
    endRun(accountRows(db, idFrom(String(account))), String(id), { status: 'failed' })
  }
}

export function unfinishedRuns(rows: AccountRows, kind: string): StoredRow<typeof agent_runs>[] {
  return rows.where(agent_runs, Sql`"finished_at" IS NULL AND "kind" = ?`, kind)
}

export function latestRuns(rows: AccountRows): AgentRun[] {
  const latest = { order: Sql`"started_at" DESC`, limit: MAX_LISTED }
  const runs = rows.first(agent_runs, latest, Sql`TRUE`)
  return runs.map(runForDevice)
}

export function runForDevice(run: StoredRow<typeof agent_runs>): AgentRun {
  const { id, kind, trigger, status, summary, started_at, finished_at } = run
  return {
    id,
    kind,
    trigger,
    status,
    summary: JSON.parse(summary),
    startedAt: started_at,
    finishedAt: finished_at,
  }
}
