import type { NoteId } from '@fendles/core/ids/recordId'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { notes } from '@fendles/core/schema/notes'
import type { NewRow, StoredRow } from '@fendles/core/schema/rowTypes'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { currentNote, writeNote } from '../notes/changeNoteText'
import { lengthProblem } from '../notes/noteLength'
import { note_documents } from '../storage/serverTables'
import { mergeLine } from './mergeLine'
import { bringBack, deleteNote, restoreNote, unseenNotice } from './noteDeletion'
import { noteOf } from './noteOf'
import {
  APPLIED,
  type ChangeContext,
  type OperationContext,
  type OpOf,
  type Outcome,
  Refusal,
  STALE,
} from './outcome'
import { refuseTakenId } from './refuseTakenId'

type Note = StoredRow<typeof notes>
type NoteOp = OpOf<'item'>
type NotePatch = Extract<NoteOp, { op: 'upsert' }>['payload']

export function applyNote(context: OperationContext, op: NoteOp): Outcome {
  const { entityId: id } = op
  if (op.op === 'delete') {
    refuseTakenId(context.rows, notes, id)
    if (context.rows.find(notes, id)?.deleted_at === null) deleteNote(context, id)
    return APPLIED
  }

  // Read once, as it may be as long as a book.
  const note = currentNote(context.rows, id, context.now)
  const { payload } = op
  // Its words go to the document, which they may have reached before a second try of this.
  if (note && payload.initialDocument) return APPLIED
  if (!note && payload.source !== undefined && payload.content !== undefined) {
    createNote(context, id, { ...payload, content: payload.content, source: payload.source })
    return APPLIED
  }
  const stored = note ?? noteOf(context, id)
  if (Object.keys(payload).length === 0) {
    restoreNote(context, id)
    return APPLIED
  }
  const outcome = changeNote(context, stored, payload)
  if (stored.deleted_at === null) return outcome
  const { content, title } = noteOf(context, id)
  if (content !== stored.content || title !== stored.title) bringBack(context, id)
  return outcome
}

export function createNote(
  context: ChangeContext,
  id: NoteId,
  payload: NotePatch & { content: string; source: string },
): void {
  refuseTooLong(payload)
  refuseTakenId(context.rows, notes, id)
  insertNote(context, {
    ...columnsOf(notes, payload),
    id,
    content: payload.content,
    source: payload.source,
    source_url: linkForNote(payload),
    title_source: payload.title ? 'user' : null,
    // A sub-note belongs to its note and is never filed.
    classification_status: payload.parentItemId ? 'corrected' : 'pending',
  })
  if (payload.parentItemId) bringBack(context, payload.parentItemId)
}

type NoteTimes = 'client_updated_at' | 'created_at' | 'updated_at'

/**
 * Makes the row of a new note and the document of its words. Reading it takes a job, which thousands of
 * notes with nothing to find can do without.
 */
export function insertNote(
  { rows, now, madeAt }: ChangeContext,
  note: Omit<NewRow<typeof notes>, 'user_id' | NoteTimes> & { client_updated_at?: string },
  { isToRead } = { isToRead: true },
): void {
  rows.insert(notes, {
    user_id: rows.account,
    client_updated_at: madeAt,
    created_at: madeAt,
    updated_at: now,
    ...note,
  })
  const state = initialNoteState({ title: note.title ?? '', body: note.content })
  rows.insert(note_documents, {
    id: note.id,
    state,
    download_behind_since: now,
    reading_behind_since: isToRead ? now : null,
  })
}

/**
 * The words of two devices merge, so nobody's are lost. Of two days, pins or states, the one that
 * arrives last counts: each is one tap to set again. A deleted note takes changes too, and has them
 * when it comes back.
 */
export function changeNote(context: OperationContext, note: Note, payload: NotePatch): Outcome {
  const { rows, merge } = context
  refuseTooLong(payload, note)
  const { content, contentBase: base = null, title, ...fields } = payload
  const newTitle = title === undefined ? undefined : mergedTitle(context, note, payload)
  const lostTitle = newTitle === undefined && title !== undefined
  const isFiledAgain = payload.classifyAfterSave && note.classification_status !== 'corrected'
  const row = {
    ...columnsOf(notes, fields),
    classification_status: isFiledAgain ? 'pending' : undefined,
    ...changedTimes(context, note),
  }
  if (content === undefined && newTitle === undefined) {
    rows.update(notes, note.id, row)
  } else {
    const notice = unseenNotice(note.content, base)
    const stored = note.content.slice(0, note.content.length - notice.length)
    writeNote(context, note, {
      title: newTitle,
      body: content === undefined ? [] : merge({ base, stored, wanted: content }).edits,
      row,
    })
  }
  // With new words in the same operation, "stale" would say that those were lost.
  return lostTitle && content === undefined ? STALE : APPLIED
}

/**
 * Undefined when the title was changed elsewhere later. Of two titles that don't go together the one
 * written later counts, and the other is gone: a device that comes back after a week would else undo
 * what the note was called since.
 */
function mergedTitle(
  context: OperationContext,
  note: Note,
  { title = null, titleBase }: NotePatch,
): string | null | undefined {
  const isKnown = titleBase === undefined || (titleBase ?? '') === (note.title ?? '')
  const isByModel = note.title_source === 'llm'
  if (isKnown || isByModel) return title
  const line = { base: titleBase ?? '', stored: note.title ?? '', wanted: title ?? '' }
  const merged = mergeLine(context, line)
  if (merged !== null) return merged || null
  return context.madeAt > note.client_updated_at ? title : undefined
}

/** A device that was offline may send a change that is older than the last one. */
export function changedTimes({ now, madeAt }: OperationContext, note: Note) {
  return {
    client_updated_at: note.client_updated_at > madeAt ? undefined : madeAt,
    updated_at: now,
  }
}

function refuseTooLong(patch: NotePatch, stored?: Note): void {
  const before = { title: stored?.title?.length ?? 0, body: stored?.content.length ?? 0 }
  const { title, titleBase, content = '', contentBase = '' } = patch
  const problem =
    lengthProblem({ title: title ?? '', body: content }, before) ??
    lengthProblem({ title: titleBase ?? '', body: contentBase }, before)
  if (problem) throw new Refusal(NOT_VALID_CODE, problem)
}
