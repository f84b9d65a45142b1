import { DAY_MS } from '@fendles/core/dates/zones'
import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import {
  keep_offers,
  named_things,
  note_pairs,
  note_related,
  note_sources,
  thingLinks,
} from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { refreshNote, writeNote } from '../notes/changeNoteText'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'
import type { ChangeContext } from './outcome'
import { deleteThings, restoreThing, restoreThings } from './thingDeletion'

const CAME_BACK =
  '\n\n> This note was deleted on one device while another one wrote in it, so it came back.'

const LATE_MS = 7 * DAY_MS

/** Rows that are deleted with their note. Rows about two notes are deleted with either. */
const DEPENDENTS = [
  { table: note_sources, itsRows: Sql`"item_id" = ?` },
  { table: named_things, itsRows: Sql`"item_id" = ?` },
  { table: keep_offers, itsRows: Sql`"item_id" = ?` },
  { table: note_related, itsRows: Sql`? IN ("item_id", "related_id")` },
  { table: note_pairs, itsRows: Sql`lower(?) IN ("item_a", "item_b")` },
]

const TASK_SQL = Sql`EXISTS (SELECT 1 FROM "entities" AS task WHERE task."account" = "item_entities"."account"
  AND task."id" = "item_entities"."entity_id" AND task."kind" = 'task')`

const IS_ON_LIVE_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM "item_entities" AS link
  JOIN "items" AS note ON note."account" = link."account" AND note."id" = link."item_id"
  WHERE link."account" = "entities"."account" AND link."entity_id" = "entities"."id"
    AND link."deleted_at" IS NULL AND note."deleted_at" IS NULL)`

const WENT_WITH_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM "item_entities" AS link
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
  if (madeAt !== arrived.madeAt) restoreTasks(arrived, id, arrived.madeAt)
  const gone = { deleted_at: madeAt, updated_at: now }
  rows.update(notes, id, gone)

  const itsTasks = Sql`"item_id" = ? AND "deleted_at" IS NULL AND ${TASK_SQL}`
  const links = rows.where(thingLinks, itsTasks, id)
  rows.updateWhere(thingLinks, gone, itsTasks, id)
  // Tasks that were already deleted are skipped, so that they aren't restored with the note.
  const orphanedTasks = Sql`"id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL AND NOT ${IS_ON_LIVE_NOTE_SQL}`
  const taskIds = rows.idsWhere(things, orphanedTasks, taskIdsOf(links))
  deleteThings(context, taskIds)
  for (const { table, itsRows } of DEPENDENTS) {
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

/**
 * Restores a note with everything that was deleted at the same time. Returns the ids of all restored notes, including
 * sub-notes.
 */
export function restoreNote(context: ChangeContext, id: NoteId): NoteId[] {
  const deletedAt = context.rows.find(notes, id)?.deleted_at
  if (!deletedAt) return []
  const noteIds = restoreWithoutTasks(context, id)
  for (const noteId of noteIds) restoreTasks(context, noteId, deletedAt)
  return noteIds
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
export function isTaskNote(
  rows: AccountRows,
  { id, content, created_at }: StoredRow<typeof notes>,
): boolean {
  const itsText = Sql`"item_id" = ? AND "anchor_start" = 0 AND EXISTS (SELECT 1 FROM "entities" AS task
    WHERE task."account" = "item_entities"."account" AND task."id" = "item_entities"."entity_id"
      AND task."kind" = 'task' AND task."created_at" = ?)`
  return (
    !content.trim().includes('\n') && rows.idsWhere(thingLinks, itsText, id, created_at).length > 0
  )
}

function restoreTasks(context: ChangeContext, noteId: NoteId, deletedAt: string): void {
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
  const wentWithOther = Sql`"id" ${IS_ONE_OF_SQL} AND ${WENT_WITH_NOTE_SQL}`
  for (const id of rows.idsWhere(things, wentWithOther, taskIdsOf(links))) restoreThing(context, id)
}

function taskIdsOf(links: readonly StoredRow<typeof thingLinks>[]): string {
  return JSON.stringify(links.map((link) => link.entity_id))
}

/** Returns the ids of all restored notes, including sub-notes. */
export function restoreWithoutTasks(context: ChangeContext, id: NoteId): NoteId[] {
  const { rows, now } = context
  const deletedAt = rows.find(notes, id)?.deleted_at
  if (!deletedAt) return []
  const back = { deleted_at: null, updated_at: now }
  rows.update(notes, id, back)
  // The server stopped looking up the note's web links when the note was deleted. If it didn't start again, devices
  // would show the links as being looked up forever.
  rows.update(note_documents, id, { reading_behind_since: now })
  for (const { table, itsRows } of DEPENDENTS) {
    rows.updateWhere(table, back, Sql`${itsRows} AND "deleted_at" = ?`, id, deletedAt)
  }
  const subNotes = rows.where(notes, Sql`"parent_item_id" = ? AND "deleted_at" = ?`, id, deletedAt)
  return [id, ...subNotes.flatMap((subNote) => restoreWithoutTasks(context, subNote.id))]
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
