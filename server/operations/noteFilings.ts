import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import type { WritableValues } from '@fendles/core/schema/writableFields'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import type { ChangeContext } from './outcome'

export function fendlesOfNote({ rows }: Pick<ChangeContext, 'rows'>, noteId: NoteId): FendleId[] {
  return rows
    .where(noteFilings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
    .map(({ category_id }) => category_id)
}

/** Leaves out fendles that the server guessed. */
export function chosenFendlesOfNote(
  { rows }: Pick<ChangeContext, 'rows'>,
  noteId: NoteId,
): FendleId[] {
  const chosen = Sql`"item_id" = ? AND "deleted_at" IS NULL AND "assigned_by" IS NOT 'llm'`
  return rows.where(noteFilings, chosen, noteId).map(({ category_id }) => category_id)
}

export function filedNotesAmong(
  { rows }: Pick<ChangeContext, 'rows'>,
  noteIds: readonly NoteId[],
): Set<NoteId> {
  const filed = Sql`"item_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL`
  return new Set(
    rows.where(noteFilings, filed, JSON.stringify(noteIds)).map(({ item_id }) => item_id),
  )
}

type Filing = {
  fendleId: FendleId
  by: 'user' | 'llm'
  sentValues?: Partial<WritableValues<typeof noteFilings>>
}

export function fileNote(
  context: ChangeContext,
  { noteId, ...filing }: Filing & { noteId: NoteId },
): void {
  fileNotes(context, [noteId], filing)
}

export function fileNotes(
  { rows, now, madeAt }: ChangeContext,
  noteIds: readonly NoteId[],
  { fendleId, by, sentValues = {} }: Filing,
): void {
  const filings = noteIds.map((noteId) => ({
    ...columnsOf(noteFilings, sentValues),
    id: pairId(noteId, fendleId),
    item_id: noteId,
    category_id: fendleId,
    assigned_by: by,
    created_at: madeAt,
    updated_at: now,
    deleted_at: null,
  }))
  rows.saveAll(noteFilings, filings)
}

export function removeNoteFromFendle(
  { rows, now, madeAt }: ChangeContext,
  noteId: NoteId,
  fendleId: FendleId,
): void {
  rows.update(noteFilings, pairId(noteId, fendleId), { deleted_at: madeAt, updated_at: now })
}

export function removeNotesFromFendle(
  { rows, now, madeAt }: ChangeContext,
  filings: readonly { note: NoteId; fendle: FendleId }[],
): void {
  const ids = filings.map(({ note, fendle }) => pairId(note, fendle))
  const changes = { deleted_at: madeAt, updated_at: now }
  rows.updateWhere(noteFilings, changes, Sql`"id" ${IS_ONE_OF_SQL}`, JSON.stringify(ids))
}

/** Devices use this revision to tell whether the note's fendles have changed. */
export function raiseMembershipRevision(context: ChangeContext, noteId: NoteId): number {
  raiseMembershipRevisions(context, [noteId])
  return context.rows.find(notes, noteId)?.membership_revision ?? 1
}

export function raiseMembershipRevisions(
  { rows, now }: ChangeContext,
  noteIds: readonly NoteId[],
): void {
  rows.countUp(notes, noteIds, { column: 'membership_revision', changes: { updated_at: now } })
}
