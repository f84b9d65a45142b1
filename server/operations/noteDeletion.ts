import { DAY_MS } from '@fendles/core/dates/zones'
import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { NOTE_BELONGINGS } from '@fendles/core/schema/noteBelongings'
import { notes } from '@fendles/core/schema/notes'
import { note_pairs, thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type Note, refreshNote, writeNote } from '../notes/changeNoteText'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'
import { subNotesDeletedElsewhere, takeBackParts } from './mergedParts'
import type { ChangeContext } from './outcome'
import { deleteThings, restoreThing, restoreThings } from './thingDeletion'

const CAME_BACK =
  '\n\n> This note was deleted on one device while another one wrote in it, so it came back.'

const LATE_MS = 7 * DAY_MS

const BELONGINGS = NOTE_BELONGINGS.map(({ table, noteColumns }) => {
  // Pairs are stored with lower-case ids.
  const id = table === note_pairs ? Sql`lower(?)` : Sql`?`
  return { table, itsRows: Sql`${id} IN (${joinSql(noteColumns.map(quoteIdent))})` }
})

const TASK_SQL = Sql`EXISTS (SELECT 1 FROM "entities" AS task WHERE task."account" = "item_entities"."account"
  AND task."id" = "item_entities"."entity_id" AND task."kind" = 'task')`

const IS_ON_LIVE_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM "item_entities" AS link
  JOIN "items" AS note ON note."account" = link."account" AND note."id" = link."item_id"
  WHERE link."account" = "entities"."account" AND link."entity_id" = "entities"."id"
    AND link."deleted_at" IS NULL AND note."deleted_at" IS NULL)`

/** True for tasks that were deleted with a note. */
const TASK_WENT_WITH_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM "item_entities" AS link
  JOIN "items" AS note ON note."account" = link."account" AND note."id" = link."item_id"
  WHERE link."account" = "entities"."account" AND link."entity_id" = "entities"."id"
    AND link."deleted_at" = "entities"."deleted_at" AND note."deleted_at" = link."deleted_at")`

/**
 * Deletes a note with its sub-notes, everything that belongs to it, and the tasks that aren't on another note.
 * Restoring the note restores all of this. Returns the ids of the deleted tasks.
 */
export function deleteNote(arrived: ChangeContext, id: NoteId): ThingId[] {
  const context = withTimeToRestore(arrived)
  const { rows, now, madeAt } = context
  // Older apps delete a task with separate operations before its note. Delete it again, at the same time as the note.
  if (madeAt !== arrived.madeAt) restoreTasks(arrived, { id, deletedAt: arrived.madeAt })
  const gone = { deleted_at: madeAt, updated_at: now }
  rows.update(notes, id, gone)

  const itsTasks = Sql`"item_id" = ? AND "deleted_at" IS NULL AND ${TASK_SQL}`
  const links = rows.where(thingLinks, itsTasks, id)
  rows.updateWhere(thingLinks, gone, itsTasks, id)
  // Tasks that were already deleted are skipped, so that they aren't restored with the note.
  const orphanedTasks = Sql`"id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL AND NOT ${IS_ON_LIVE_NOTE_SQL}`
  const taskIds = rows.idsWhere(things, orphanedTasks, taskIdsOf(links))
  deleteThings(context, taskIds)
  for (const { table, itsRows } of BELONGINGS) {
    rows.updateWhere(table, gone, Sql`${itsRows} AND "deleted_at" IS NULL`, id)
  }
  const subNotes = rows.where(notes, Sql`"parent_item_id" = ? AND "deleted_at" IS NULL`, id)
  return [...taskIds, ...subNotes.flatMap((subNote) => deleteNote(context, subNote.id))]
}

/**
 * Uses the current time for a deletion that arrives late, from a device that was offline or has a wrong clock.
 * Otherwise, the period for restoring the note could already be over.
 */
function withTimeToRestore(context: ChangeContext): ChangeContext {
  const { now, madeAt } = context
  const isLate = Date.parse(now) - Date.parse(madeAt) > LATE_MS
  return isLate ? { ...context, madeAt: now } : context
}

/** A note with the time when it was deleted. */
export type DeletedNote = { id: NoteId; deletedAt: string }

/** Restores a note with everything that was deleted at the same time. Returns all restored notes. */
export function restoreNote(context: ChangeContext, id: NoteId): DeletedNote[] {
  const restored = restoreWithoutTasks(context, id)
  for (const note of restored) restoreTasks(context, note)
  return restored
}

/** Restores the note that a task was last shown with, unless the task is still on another note. */
export function restoreNoteOfTask(context: ChangeContext, taskId: ThingId): void {
  const { rows } = context
  const links = rows.where(thingLinks, Sql`"entity_id" = ?`, taskId)
  const noteIds = JSON.stringify(links.map((link) => link.item_id))
  const lastShown = { order: Sql`"deleted_at" IS NOT NULL, "deleted_at" DESC`, limit: 1 }
  const shownWithIt = Sql`"id" ${IS_ONE_OF_SQL} AND EXISTS (SELECT 1 FROM "item_entities" AS link
    WHERE link."account" = "items"."account" AND link."item_id" = "items"."id" AND link."entity_id" = ?
      AND (link."deleted_at" IS NULL OR link."deleted_at" = "items"."deleted_at"))`
  for (const { id } of rows.first(notes, lastShown, shownWithIt, noteIds, taskId)) {
    restoreEditedNote(context, id)
  }
}

/** Whether a note was created for a task and contains only its text. People see such a note as a task. */
export function isTaskNote(rows: AccountRows, { id, content, created_at }: Note): boolean {
  const itsText = Sql`"item_id" = ? AND "anchor_start" = 0 AND EXISTS (SELECT 1 FROM "entities" AS task
    WHERE task."account" = "item_entities"."account" AND task."id" = "item_entities"."entity_id"
      AND task."kind" = 'task' AND task."created_at" = ?)`
  return (
    !content.trim().includes('\n') && rows.idsWhere(thingLinks, itsText, id, created_at).length > 0
  )
}

function restoreTasks(context: ChangeContext, { id: noteId, deletedAt }: DeletedNote): void {
  const { rows, now } = context
  const wentWithIt = Sql`"item_id" = ? AND "deleted_at" = ?`
  const links = rows.where(thingLinks, wentWithIt, noteId, deletedAt)
  const back = { deleted_at: null, updated_at: now }
  rows.updateWhere(thingLinks, back, wentWithIt, noteId, deletedAt)
  const deletedTasks = Sql`"id" ${IS_ONE_OF_SQL} AND "deleted_at" = ?`
  restoreThings(
    context,
    rows.idsWhere(things, deletedTasks, taskIdsOf(links), deletedAt),
    deletedAt,
  )
  // A task on several notes is deleted when the last of these notes is deleted. Restoring any of
  // the notes restores the task.
  const wentWithOther = Sql`"id" ${IS_ONE_OF_SQL} AND ${TASK_WENT_WITH_NOTE_SQL}`
  for (const id of rows.idsWhere(things, wentWithOther, taskIdsOf(links))) restoreThing(context, id)
}

/** Whether a task was deleted because the last note that it was on was deleted. */
export function wentWithNote(rows: AccountRows, taskId: ThingId): boolean {
  return rows.idsWhere(things, Sql`"id" = ? AND ${TASK_WENT_WITH_NOTE_SQL}`, taskId).length > 0
}

function taskIdsOf(links: readonly StoredRow<typeof thingLinks>[]): string {
  return JSON.stringify(links.map((link) => link.entity_id))
}

/** Restores a note with the others in `notesRestoredWith`, and returns them all. */
export function restoreWithoutTasks(context: ChangeContext, id: NoteId): DeletedNote[] {
  const { rows, now } = context
  const restored = notesRestoredWith(rows, id)
  const back = { deleted_at: null, updated_at: now }
  for (const note of restored) {
    rows.update(notes, note.id, back)
    // The server stopped looking up the note's web links when the note was deleted. If it didn't start again, devices
    // would show the links as being looked up forever.
    rows.update(note_documents, note.id, { reading_behind_since: now })
    for (const { table, itsRows } of BELONGINGS) {
      rows.updateWhere(table, back, Sql`${itsRows} AND "deleted_at" = ?`, note.id, note.deletedAt)
    }
    takeBackParts(context, note.id)
  }
  return restored
}

/**
 * A deleted note, the sub-notes that were deleted with it and, if it is a sub-note itself, the note that it is shown in.
 * Empty if the note isn't deleted.
 */
export function notesRestoredWith(rows: AccountRows, id: NoteId): DeletedNote[] {
  const found = new Map<NoteId, string>()
  const waiting = [id]
  for (const next of waiting) {
    const parentId = rows.find(notes, next)?.parent_item_id
    if (parentId && !waiting.includes(parentId)) waiting.push(parentId)
  }
  for (const next of waiting) {
    const deletedAt = rows.find(notes, next)?.deleted_at
    if (!deletedAt || found.has(next)) continue
    found.set(next, deletedAt)
    // With "+", SQLite searches by parent. Thousands of notes deleted together have the same `deleted_at`.
    const wentWithIt = Sql`"parent_item_id" = ? AND +"deleted_at" = ?`
    waiting.push(...rows.idsWhere(notes, wentWithIt, next, deletedAt))
    waiting.push(...subNotesDeletedElsewhere(rows, next))
  }
  return [...found].map(([noteId, deletedAt]) => ({ id: noteId, deletedAt }))
}

/** Restores a note because something was added to it while another device deleted it. */
export function restoreEditedNote(context: ChangeContext, id: NoteId): void {
  const { rows, now } = context
  const note = refreshNote(rows, id, now)
  if (!note || note.deleted_at === null) return
  restoreNote(context, id)
  // With the notice, a task's text would become an ordinary note.
  if (!note.content.includes(CAME_BACK) && !isTaskNote(rows, note)) {
    const { length } = note.content
    writeNote(context, note, {
      body: [{ from: length, to: length, insert: CAME_BACK }],
      writer: 'pipeline',
      row: {},
    })
  }
  if (note.parent_item_id) restoreEditedNote(context, note.parent_item_id)
}

/**
 * Returns the notice that `restoreEditedNote` added to the end of `text`, so that the caller can insert new text above
 * it. Returns an empty string if there is no notice, or if the device has already seen it in `base`.
 */
export function unseenNotice(text: string, base: string | null): string {
  return text.endsWith(CAME_BACK) && !base?.includes(CAME_BACK) ? CAME_BACK : ''
}
