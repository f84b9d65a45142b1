import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import type { OperationContext } from './outcome'

/** Whoever moves notes: a person by an operation, or the server itself. */
type Mover = Pick<OperationContext, 'rows' | 'now' | 'madeAt'>

/** The fendles that a note is on. */
export function fendlesOfNote({ rows }: Pick<Mover, 'rows'>, noteId: string): string[] {
  return rows
    .where(noteFilings, '"item_id" = ? AND "deleted_at" IS NULL', noteId)
    .map(({ category_id }) => category_id)
}

export function fileNote(
  { rows, now, madeAt }: Mover,
  { noteId, fendleId, by }: { noteId: string; fendleId: string; by: 'user' | 'llm' },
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

export function takeNoteOff({ rows, now, madeAt }: Mover, noteId: string, fendleId: string): void {
  rows.update(noteFilings, pairId(noteId, fendleId), { deleted_at: madeAt, updated_at: now })
}

/** Counts a change of the note's fendles and gives the new count, by which devices tell them apart. */
export function raiseMembershipRevision({ rows, now }: Mover, noteId: string): number {
  const revision = (rows.find(notes, noteId)?.membership_revision ?? 0) + 1
  rows.update(notes, noteId, { membership_revision: revision, updated_at: now })
  return revision
}
