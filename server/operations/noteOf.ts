import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import { type Note, refreshNote } from '../notes/changeNoteText'
import { type OperationContext, Refusal } from './outcome'

/** Also returns deleted notes. */
export function noteOf({ rows, now }: OperationContext, id: string): Note {
  const note = refreshNote(rows, id, now)
  if (note) return note
  throw new Refusal(NOT_FOUND_CODE, 'This note is not in your library.')
}
