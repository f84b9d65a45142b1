import { APPROVAL_ASK_THRESHOLD } from '@fendles/core/filing/approval'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import type { RowChanges } from '@fendles/core/schema/rowTypes'
import { shared_fendle_suggestions } from '@fendles/core/schema/suggestionTables'
import { filingsOf } from '../librarian/acts/filings'
import { recordFiling } from '../librarian/acts/recordFiling'
import { type Note, writeNote } from '../notes/changeNoteText'
import { inboxIdOf } from '../operations/fendleDeletion'
import { liveFendle } from '../operations/fendleTwins'
import {
  chosenFendlesOfNote,
  fendlesOfNote,
  fileNote,
  removeNoteFromFendle,
} from '../operations/noteFilings'
import type { AccountRows } from '../storage/accountRows'
import type { FendleIdea } from './suggestFendle'

export type FilingGuess = {
  fendleIds: FendleId[]
  confidence: number
  title: string | null
  /** A fendle that doesn't exist yet and would suit the note better. */
  idea?: FendleIdea | null
}

/** If `guess` is null, the note stays on its fendles, or goes to the Inbox if it has none. */
export function fileNewNote(
  { rows, now }: { rows: AccountRows; now: string },
  note: Note,
  guess: FilingGuess | null,
): void {
  const current = fendlesOfNote({ rows }, note.id)
  const isChosen = isFiledByHand(rows, note.id)
  const isLoose = current.length === 0
  // The fendle may have been deleted while the model was answering.
  const found = (guess?.fendleIds ?? []).filter(
    (id) => liveFendle(rows, id) && !(isLoose && wasTurnedDown(rows, note.id, id)),
  )
  const isFound = found.length > 0
  const isMoved = !isChosen && (guess !== null || isLoose)
  if (isMoved) {
    const before = filingsOf(rows, { kind: 'note', id: note.id })
    replaceFilings({ rows, now }, { note, from: current, to: isFound ? found : inboxOf(rows) })
    if (isFound) recordFiling({ rows, now }, note.id, before)
  }
  const row = {
    // A note in the Inbox isn't marked as a guess.
    ...(isMoved && confidenceColumns(guess && isFound ? guess.confidence : 1)),
    // Not raised with `raiseMembershipRevision`, because that is a separate write, and each write
    // sends the whole note to all devices.
    membership_revision: isMoved ? (note.membership_revision ?? 0) + 1 : undefined,
    classification_status: 'classified',
    processing_step: 'done',
    updated_at: now,
  }
  const title = note.title === null && guess?.title
  if (!title) rows.update(notes, note.id, row)
  else {
    const named = { ...row, title_source: 'llm' }
    writeNote({ rows, now }, note, { title, body: [], writer: 'pipeline', row: named })
  }
}

/**
 * Whether the note was removed from this fendle before, or the person dismissed the fendle as a suggestion. Also true
 * if that happened with a fendle that contains this one.
 */
export function wasTurnedDown(rows: AccountRows, noteId: string, fendleId: FendleId): boolean {
  const id = pairId(noteId, fendleId)
  const filing = rows.find(noteFilings, id)
  if (filing && filing.deleted_at !== null) return true
  if (rows.find(shared_fendle_suggestions, id)?.dismissed_at) return true
  const parentId = liveFendle(rows, fendleId)?.parent_id
  return parentId ? wasTurnedDown(rows, noteId, parentId) : false
}

/** Whether only the server has filed the note, so that it may do so again once the note has more text. */
export function mayBeFiledAgain(rows: AccountRows, note: Note): boolean {
  return note.classification_status === 'classified' && !isFiledByHand(rows, note.id)
}

export function isFiledByHand(rows: AccountRows, noteId: NoteId): boolean {
  return chosenFendlesOfNote({ rows }, noteId).length > 0
}

function confidenceColumns(confidence: number): RowChanges<typeof notes> {
  return {
    classification_confidence: confidence,
    classification_is_guess: confidence < APPROVAL_ASK_THRESHOLD,
  }
}

function inboxOf(rows: AccountRows): FendleId[] {
  const id = inboxIdOf(rows)
  return id === null ? [] : [id]
}

function replaceFilings(
  { rows, now }: { rows: AccountRows; now: string },
  { note, from, to }: { note: Note; from: FendleId[]; to: FendleId[] },
): void {
  const context = { rows, now, madeAt: now }
  for (const id of from) if (!to.includes(id)) removeNoteFromFendle(context, note.id, id)
  for (const fendleId of to) {
    if (!from.includes(fendleId)) fileNote(context, { noteId: note.id, fendleId, by: 'llm' })
  }
}
