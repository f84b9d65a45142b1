import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import { type OperationContext, Postponed, Refusal } from './outcome'

/** The note that an operation is about, deleted or not. */
export function noteOf(context: OperationContext, id: string): StoredRow<typeof notes> {
  const note = context.rows.find(notes, id)
  if (note) return note
  waitForNote(context, id)
  throw new Refusal(NOT_FOUND_CODE, 'This note is not in your library.')
}

/** What is about a note that has yet to arrive has to wait with it. */
export function waitForNote({ awaitedNotes }: OperationContext, id: string): void {
  if (awaitedNotes.has(id)) throw new Postponed()
}
