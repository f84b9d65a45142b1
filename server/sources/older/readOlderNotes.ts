import { DAY_MS } from '@fendles/core/dates/zones'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { OLDER_NOTES_BATCH_SIZE, type OlderNotesSummary } from '@fendles/core/wire/olderNotes'
import type { Job } from '../../jobs/jobs'
import { yieldToRequests } from '../../jobs/yieldToRequests'
import { isAiAllowed } from '../../people/personSettings'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { transaction } from '../../storage/database'
import { prepared } from '../../storage/prepared'
import { estimateRest, MAX_COST_USD } from './costEstimate'
import { endOlderNotes, latestRun, saveRun } from './olderNotesRun'
import { type ReadingContext, readSome } from './readSome'

const MAX_NOTES_AFTER_APPROVAL = 500

/**
 * Reads the links that the server has never read, such as those of imported notes. After the first few, waits for the
 * person's approval.
 */
export async function readOlderNotes(
  context: ReadingContext,
  { account, subject: runId }: Job,
  stopped: AbortSignal,
): Promise<void> {
  const { db, jobs } = context
  const rows = accountRows(db, account)
  const openRun = () => {
    const run = latestRun(rows)
    return run?.id === runId && !run.isOver ? run : undefined
  }

  for (let run = openRun(); run; run = openRun()) {
    const { summary, noteIds } = run
    const { phase, processed, eligibleAtStart, spentUsd } = summary
    const next = noteIds?.slice(processed, processed + OLDER_NOTES_BATCH_SIZE)
    if (phase === 'awaiting_confirmation') {
      // The job was scheduled for the end of the waiting period, and the person hasn't answered.
      endOlderNotes(rows, run, 'not_confirmed')
    } else if (!next) {
      const all = await findOlderNotes(rows)
      const found = { ...summary, eligibleAtStart: all.length }
      saveRun(rows, {
        id: runId,
        summary: found,
        noteIds: all.slice(0, OLDER_NOTES_BATCH_SIZE + MAX_NOTES_AFTER_APPROVAL),
      })
    } else if (processed >= eligibleAtStart) {
      endOlderNotes(rows, run, null)
    } else if (!isAiAllowed(db, account)) {
      endOlderNotes(rows, run, 'declined')
    } else if (next.length === 0 || spentUsd >= MAX_COST_USD) {
      // Notes remain, but the run has reached its limit of notes or cost.
      endOlderNotes(rows, run, 'batch_cap')
    } else {
      const read = await readSome(context, { rows, noteIds: next }, stopped)
      const updated = withRead(summary, read)
      const remaining = eligibleAtStart - updated.processed
      if (phase === 'running' || remaining === 0) {
        saveRun(rows, { id: runId, summary: updated, noteIds })
        continue
      }
      const estimate = estimateRest({ size: next.length, cost: read.cost }, remaining)
      const question = { ...updated, phase: 'awaiting_confirmation', estimate } as const
      transaction(db, () => {
        saveRun(rows, { id: runId, summary: question, noteIds })
        jobs.add({ kind: 'read_older', account, subject: runId }, DAY_MS)
      })
      return
    }
  }
}

function withRead(
  summary: OlderNotesSummary,
  { found, cost }: Awaited<ReturnType<typeof readSome>>,
): OlderNotesSummary {
  const total = (name: keyof (typeof found)[number]) =>
    found.reduce((sum, each) => sum + each[name], summary[name])
  return {
    ...summary,
    processed: summary.processed + found.length,
    understood: total('understood'),
    storedMedia: total('storedMedia'),
    postsGone: total('postsGone'),
    failedItems: total('failedItems'),
    spentUsd: summary.spentUsd + (cost?.usd ?? 0),
    spendKnown: summary.spendKnown && cost?.usd !== null,
  }
}

/** Ends a run that has repeatedly crashed the server. */
export function failOlderNotes({ db }: Pick<ReadingContext, 'db'>, { account }: Job): void {
  const rows = accountRows(db, account)
  const run = latestRun(rows)
  if (run && !run.isOver) endOlderNotes(rows, run, 'stalled')
}

const NOTES_AT_ONCE = 1000

const SLICE_SQL = Sql`SELECT id, created_at AS createdAt,
    source_url IS NOT NULL AND deleted_at IS NULL AND NOT EXISTS (
      SELECT 1 FROM note_sources AS source
      WHERE source.account = items.account AND source.id = items.id AND source.deleted_at IS NULL
    ) AS isUnread
  FROM items WHERE account = ? AND (created_at, id) < (?, ?)
  ORDER BY created_at DESC, id DESC LIMIT ${NOTES_AT_ONCE}`

type Slice = { id: NoteId; createdAt: string; isUnread: 0 | 1 }[]

/** Notes whose link has never been read, newest first. */
async function findOlderNotes({ db, account }: AccountRows): Promise<NoteId[]> {
  const found: NoteId[] = []
  let slice: Slice = []
  do {
    const { createdAt, id } = slice.at(-1) ?? AFTER_ALL
    slice = prepared(db, SLICE_SQL).all(account, createdAt, id) as Slice
    for (const { id: noteId, isUnread } of slice) if (isUnread) found.push(noteId)
    await yieldToRequests()
  } while (slice.length === NOTES_AT_ONCE)
  return found
}

/** Comes after all dates, including those of devices whose clock is ahead. */
const AFTER_ALL = { createdAt: '~', id: '' }
