import { DAY_MS } from '@fendles/core/dates/zones'
import { linkedFileIds } from '@fendles/core/files/fileLinks'
import type { NoteId } from '@fendles/core/ids/recordId'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { notes } from '@fendles/core/schema/notes'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { type Note, refreshNote, writeNote } from '../notes/changeNoteText'
import { lengthProblem } from '../notes/noteLength'
import { acceptLateUndo } from '../sharing/shares'
import { note_documents } from '../storage/serverTables'
import { copyFilesOfOtherNotes } from './mergedParts'
import { mergeLine } from './mergeLine'
import {
  deleteNote,
  isTaskNote,
  restoreEditedNote,
  restoreNote,
  unseenNotice,
} from './noteDeletion'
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
import { isChangedSince } from './thingChanges'

type NoteOp = OpOf<'item'>
type NotePatch = Extract<NoteOp, { op: 'upsert' }>['payload']

export function applyNote(context: OperationContext, op: NoteOp): Outcome {
  const { entityId: id } = op
  if (op.op === 'delete') {
    refuseTakenId(context.rows, notes, id)
    const note = context.rows.find(notes, id)
    return note?.deleted_at === null ? applyDelete(context, note) : APPLIED
  }

  // Read only once, because the note can be as long as a book.
  const note = refreshNote(context.rows, id, context.now)
  const { payload } = op
  // `initialDocument` is set if the operation creates the note. If the note exists already,
  // for example because the operation was sent twice, its text may be newer, so nothing is changed.
  if (note && payload.initialDocument) return APPLIED
  if (!note && payload.source !== undefined && payload.content !== undefined) {
    createNote(context, id, { ...payload, content: payload.content, source: payload.source })
    // A device saves the text of an erased note as a new one. Its files may still belong to a note that it was merged into.
    copyFilesOfOtherNotes(context, id, linkedFileIds(payload.content))
    return APPLIED
  }
  const stored = note ?? noteOf(context, id)
  // Devices send an empty change to restore a note.
  if (Object.keys(payload).length === 0) {
    const restored = restoreNote(context, id)
    // If the person tapped "Undo" right after deleting, the notes are shared with the same people again.
    acceptLateUndo(context.rows.db, {
      noteIds: restored.map((one) => one.id),
      undoneAt: context.madeAt,
    })
    return APPLIED
  }
  const outcome = changeNote(context, stored, payload)
  if (stored.deleted_at === null) return outcome
  const { content, title } = noteOf(context, id)
  if (content !== stored.content || title !== stored.title) restoreEditedNote(context, id)
  return outcome
}

/** Deletes a note, unless its text was changed more than a day later, or it only contains a task that was changed later. */
function applyDelete(context: OperationContext, note: Note): Outcome {
  const isTask = isTaskNote(context.rows, note)
  const editedId = findMuchNewerText(context, note.id)
  const taskIds = deleteNote(context, note.id)
  if (editedId) {
    restoreEditedNote(context, editedId)
    return STALE
  }
  if (!isTask || !taskIds.some((id) => isChangedSince(context, id))) return APPLIED
  restoreNote(context, note.id)
  return STALE
}

/**
 * Returns the note or sub-note in which somebody wrote more than a day after the deletion. The deletion then comes from a
 * device that was offline for long. Shorter times don't count, because that device's clock may be hours behind.
 */
function findMuchNewerText(
  { rows, now, madeAt }: OperationContext,
  id: NoteId,
): NoteId | undefined {
  if (Date.parse(now) - Date.parse(madeAt) <= DAY_MS) return undefined
  const ids = [id]
  for (const next of ids) {
    const changedAt = refreshNote(rows, next, now)?.client_updated_at ?? ''
    // A time in the future comes from a device whose clock is ahead.
    if (changedAt <= now && Date.parse(changedAt) - Date.parse(madeAt) > DAY_MS) return next
    const subNotes = rows.idsWhere(notes, Sql`"parent_item_id" = ? AND "deleted_at" IS NULL`, next)
    ids.push(...subNotes.filter((subNote) => !ids.includes(subNote)))
  }
  return undefined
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
    // Sub-notes belong to their parent note and are never filed.
    classification_status: payload.parentItemId ? 'corrected' : 'pending',
  })
  if (payload.parentItemId) restoreEditedNote(context, payload.parentItemId)
}

type NoteTimes = 'client_updated_at' | 'created_at' | 'updated_at'

/**
 * `isToRead` schedules a job that looks for links and mentioned things in the note. Imports set it
 * to false if there is nothing to find, to avoid needless jobs.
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
 * Text from several devices is merged, so that nothing is lost. For dates, pins and states, the change that arrives
 * last wins, because they are easy to set again. Changes to a deleted note are saved too. If its text has changed,
 * `applyNote` restores it.
 */
function changeNote(context: OperationContext, note: Note, payload: NotePatch): Outcome {
  const { rows, merge } = context
  refuseTooLong(payload, note)
  const { content, contentBase: base = null, title, ...fields } = payload
  const newTitle = title === undefined ? undefined : mergedTitle(context, note, payload)
  const isTitleLost = newTitle === undefined && title !== undefined
  // "corrected" means that the person has filed or corrected the note, so the server no longer files it.
  const isFiledAgain = payload.classifyAfterSave && note.classification_status !== 'corrected'
  const row = {
    ...columnsOf(notes, fields),
    classification_status: isFiledAgain ? 'pending' : undefined,
    updated_at: context.now,
  }
  const notice = unseenNotice(note.content, base)
  const stored = note.content.slice(0, note.content.length - notice.length)
  const edits = content === undefined ? [] : merge({ base, stored, wanted: content }).edits
  if (edits.length === 0 && newTitle === undefined) {
    rows.update(notes, note.id, row)
  } else {
    const changedRow = { ...row, ...changedTimes(context, note) }
    writeNote(context, note, { title: newTitle, body: edits, row: changedRow })
  }
  // If the operation also contains text, "stale" would mean that the text was lost too.
  return isTitleLost && content === undefined ? STALE : APPLIED
}

/**
 * If two titles can't be merged, the one that was written later wins, so that a device that was offline for a week
 * doesn't undo newer titles. Undefined if the stored title stays.
 */
function mergedTitle(
  context: OperationContext,
  note: Note,
  { title = null, titleBase }: NotePatch,
): string | null | undefined {
  const isBasedOnStored = titleBase === undefined || (titleBase ?? '') === (note.title ?? '')
  const isByModel = note.title_source === 'llm'
  if (isBasedOnStored || isByModel) return title
  const line = { base: titleBase ?? '', stored: note.title ?? '', wanted: title ?? '' }
  const merged = mergeLine(context, line)
  if (merged !== null) return merged || null
  const storedTitleAt = context.rows.find(note_documents, note.id)?.title_written_at
  return context.madeAt > (storedTitleAt ?? note.client_updated_at) ? title : undefined
}

/** Keeps the time of the latest edit, because a device that was offline may send an older change. */
export function changedTimes({ now, madeAt }: OperationContext, note: Note) {
  return {
    client_updated_at: note.client_updated_at > madeAt ? undefined : madeAt,
    updated_at: now,
  }
}

/** Notes that are already over the limit can still be shortened. */
function refuseTooLong(patch: NotePatch, stored?: Note): void {
  const before = { title: stored?.title?.length ?? 0, body: stored?.content.length ?? 0 }
  const { title, titleBase, content = '', contentBase = '' } = patch
  const problem =
    lengthProblem({ title: title ?? '', body: content }, before) ??
    lengthProblem({ title: titleBase ?? '', body: contentBase }, before)
  if (problem) throw new Refusal(NOT_VALID_CODE, problem)
}
