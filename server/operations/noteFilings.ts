import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import type { ChangeContext } from './outcome'

/** The fendles that a note is on. */
export function fendlesOfNote({ rows }: Pick<ChangeContext, 'rows'>, noteId: NoteId): FendleId[] {
  return rows
    .where(noteFilings, '"item_id" = ? AND "deleted_at" IS NULL', noteId)
    .map(({ category_id }) => category_id)
}

/** Those of them that the person chose. The others are guesses of ours. */
export function chosenFendlesOfNote(
  { rows }: Pick<ChangeContext, 'rows'>,
  noteId: NoteId,
): FendleId[] {
  const chosen = `"item_id" = ? AND "deleted_at" IS NULL AND "assigned_by" IS NOT 'llm'`
  return rows.where(noteFilings, chosen, noteId).map(({ category_id }) => category_id)
}

export function fileNote(
  { rows, now, madeAt }: ChangeContext,
  { noteId, fendleId, by }: { noteId: NoteId; fendleId: FendleId; by: 'user' | 'llm' },
): void {
  rows.save(noteFilings, {
    id: pairId(noteId, fendleId),
    item_id: noteId,
    category_id: fendleId,
    assigned_by: by,
    created_at: madeAt,
    updated_at: now,
    deleted_at: null,
  })
}

export function takeNoteOff(
  { rows, now, madeAt }: ChangeContext,
  noteId: NoteId,
  fendleId: FendleId,
): void {
  rows.update(noteFilings, pairId(noteId, fendleId), { deleted_at: madeAt, updated_at: now })
}

/** Counts a change of the note's fendles and gives the new count, by which devices tell them apart. */
export function raiseMembershipRevision({ rows, now }: ChangeContext, noteId: NoteId): number {
  const revision = (rows.find(notes, noteId)?.membership_revision ?? 0) + 1
  rows.update(notes, noteId, { membership_revision: revision, updated_at: now })
  return revision
}
