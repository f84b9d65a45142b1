import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import {
  type DeletedNote,
  deleteNotes,
  restoreNotes,
} from '@fendles/client/writes/notes/deleteNotes'
import {
  changeFendlesOfNotes,
  fileNotes,
  removeNotesFromFendle,
} from '@fendles/client/writes/notes/fileNotes'
import type { FendleChange } from '@fendles/client/writes/notes/setNoteFendles'
import {
  type StatusChange,
  setNotesArchived,
  undoStatusChanges,
} from '@fendles/client/writes/notes/setNotesStatus'
import { undoFendleChanges } from '@fendles/client/writes/notes/undoFendleMove'
import type { NoteId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import { accessLine } from '../../fendles/accessLine'
import { andSubNotes } from '../deleteConsequence'
import { filedWording } from './filedWording'
import type { BulkChange } from './useBulkChange'
import type { ChosenFendle, ChosenFendles } from './useFendleChoice'

/** Larger changes are split into several writes, because a write blocks the rest of the app. */
const MAX_NOTES_PER_WRITE = 2000

export function archiving(
  client: LibraryClient,
  isArchived: boolean,
): BulkChange<NoteId, StatusChange> {
  const changedTo = isArchived ? 'archived' : 'open'
  return {
    stepSize: MAX_NOTES_PER_WRITE,
    write: (noteIds) => client.write(setNotesArchived, noteIds, isArchived),
    undo: (changes) => client.write(undoStatusChanges, { changes, changedTo }),
    did: ({ length }) => `${isArchived ? 'Archived' : 'Un-archived'} ${numberWording(length)}`,
    verb: isArchived ? 'archive those' : 'un-archive those',
  }
}

export function deleting(client: LibraryClient): BulkChange<NoteId, DeletedNote> {
  return {
    stepSize: MAX_NOTES_PER_WRITE,
    write: (noteIds) => client.write(deleteNotes, noteIds),
    undo: (notes) =>
      client.write(
        restoreNotes,
        notes.map(({ noteId }) => noteId),
      ),
    did(notes) {
      return `Deleted ${numberWording(notes.length)}${andSubNotes(notes)}`
    },
    verb: 'delete those',
  }
}

export function filing(
  client: LibraryClient,
  { added, removed }: ChosenFendles,
): BulkChange<NoteId, FendleChange> {
  const choices = { added: added.map(({ id }) => id), removed: removed.map(({ id }) => id) }
  return {
    stepSize: MAX_NOTES_PER_WRITE,
    write: (noteIds) => client.write(changeFendlesOfNotes, { noteIds, ...choices }),
    undo: (changes) => client.write(undoFendleChanges, changes),
    accessLine: (changes) => accessLine(client, changes),
    did: ({ length }) => filedWording(length, { added, removed }),
    verb: added.length > 0 ? 'file those' : 'unfile those',
  }
}

export function moving(
  client: LibraryClient,
  { from, to }: { from: FendleScope; to: ChosenFendle },
): BulkChange<NoteId, FendleChange> {
  return {
    stepSize: MAX_NOTES_PER_WRITE,
    write: (noteIds) => client.write(fileNotes, { noteIds, from, to: to.id }),
    undo: (changes) => client.write(undoFendleChanges, changes),
    accessLine: (changes) => accessLine(client, changes),
    did: ({ length }) => `Moved ${numberWording(length)} to ${to.name}`,
    verb: 'move those',
  }
}

export function takingOff(
  client: LibraryClient,
  { from, name }: { from: FendleScope; name: string },
): BulkChange<NoteId, FendleChange> {
  return {
    stepSize: MAX_NOTES_PER_WRITE,
    write: (noteIds) => client.write(removeNotesFromFendle, { noteIds, from }),
    undo: (changes) => client.write(undoFendleChanges, changes),
    accessLine: (changes) => accessLine(client, changes),
    did: ({ length }) => `Removed ${numberWording(length)} from ${name}`,
    verb: 'unfile those',
  }
}
