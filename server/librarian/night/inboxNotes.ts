import type { NoteId } from '@fendles/core/ids/recordId'
import { inboxIdOf } from '../../operations/fendleDeletion'
import { fendlesOfNote } from '../../operations/noteFilings'
import { notesInInbox } from '../acts/notesInInbox'
import type { Night } from './night'

/** The notes that are in the Inbox alone, the latest first. Others get their turn in between. */
export async function* inboxNotes({
  rows,
  pause,
}: Pick<Night, 'rows' | 'pause'>): AsyncGenerator<NoteId> {
  const inboxId = inboxIdOf(rows)
  for (const noteId of notesInInbox(rows)) {
    await pause()
    // Many are read at once, and the person may have filed this one since.
    const [fendleId, ...others] = noteId ? fendlesOfNote({ rows }, noteId) : []
    if (noteId && fendleId === inboxId && others.length === 0) yield noteId
  }
}
