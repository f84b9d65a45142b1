import { DAY_MS } from '@fendles/core/dates/zones'
import type { OlderNotesSummary } from '@fendles/core/wire/olderNotes'
import type { Job } from '../../jobs/jobs'
import { isAiAllowed } from '../../people/personSettings'
import { accountRows } from '../../storage/accountRows'
import { transaction } from '../../storage/database'
import { estimateRest, MAX_COST_USD } from './costEstimate'
import { findOlderNotes } from './findOlderNotes'
import { endOlderNotes, latestRun, saveRun } from './olderNotesRun'
import { type ReadingContext, readSome } from './readSome'

/** After the first batch, the person is asked whether to continue. */
const BATCH_SIZE = 5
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
    const next = noteIds?.slice(processed, processed + BATCH_SIZE)
    if (phase === 'awaiting_confirmation') {
      // The job was scheduled for the end of the waiting period, and the person hasn't answered.
      endOlderNotes(rows, run, 'not_confirmed')
    } else if (!next) {
      const all = await findOlderNotes(rows)
      const found = { ...summary, eligibleAtStart: all.length }
      saveRun(rows, {
        id: runId,
        summary: found,
        noteIds: all.slice(0, BATCH_SIZE + MAX_NOTES_AFTER_APPROVAL),
      })
    } else if (processed >= eligibleAtStart) {
      endOlderNotes(rows, run, null)
    } else if (!isAiAllowed(db, account)) {
      endOlderNotes(rows, run, 'declined')
    } else if (next.length === 0 || spentUsd >= MAX_COST_USD) {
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
