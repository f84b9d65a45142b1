import { isoNow } from '@fendles/core/dates/rowTime'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { OlderNotesRun, OlderNotesSummary, StopReason } from '@fendles/core/wire/olderNotes'
import type { AccountRows } from '../../storage/accountRows'
import { older_notes_runs } from '../../storage/serverTables'

/** A run that reads the links of older notes. Each library has at most one. */
export type Run = {
  id: string
  summary: OlderNotesSummary
  /** All notes of the run, in order. Null until they have been looked up, and after the run has ended. */
  noteIds: NoteId[] | null
  isOver: boolean
}

const NOTHING_READ: OlderNotesSummary = {
  phase: 'sampling',
  stopReason: null,
  estimate: null,
  creditsRemaining: null,
  eligibleAtStart: 0,
  processed: 0,
  understood: 0,
  storedMedia: 0,
  postsGone: 0,
  failedItems: 0,
  spendKnown: true,
  spentUsd: 0,
}

export function startOlderNotes(rows: AccountRows): string {
  for (const { id } of rows.where(older_notes_runs, Sql`TRUE`)) rows.remove(older_notes_runs, id)
  const id = newId()
  saveRun(rows, { id, summary: NOTHING_READ, noteIds: null })
  return id
}

export function latestRun(rows: AccountRows): Run | undefined {
  const [row] = rows.where(older_notes_runs, Sql`TRUE`)
  if (!row) return undefined
  const { id, summary, note_ids, finished_at } = row
  return {
    id,
    summary: JSON.parse(summary),
    noteIds: JSON.parse(note_ids ?? 'null'),
    isOver: finished_at !== null,
  }
}

export function saveRun(rows: AccountRows, { id, summary, noteIds }: Omit<Run, 'isOver'>): void {
  rows.save(older_notes_runs, { id, status: summary.phase, summary, note_ids: noteIds })
}

/** Without a reason, the run has finished normally. */
export function endOlderNotes(
  rows: AccountRows,
  { id, summary }: Run,
  reason: StopReason | null,
): void {
  const phase = reason === null ? 'done' : 'stopped'
  rows.update(older_notes_runs, id, {
    status: phase,
    summary: { ...summary, phase, stopReason: reason },
    note_ids: null,
    finished_at: isoNow(),
  })
}

export function olderNotesForDevice(rows: AccountRows): OlderNotesRun | null {
  const [row] = rows.where(older_notes_runs, Sql`TRUE`)
  if (!row) return null
  const { id, status, summary, finished_at: finishedAt } = row
  return { id, status, finishedAt, summary: JSON.parse(summary) }
}
