import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import { type FendleId, type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryChange } from '@fendles/core/sharing/accessChange'
import { chosenNoteIdSql } from '@fendles/core/tasks/taskConditions'
import { groupBy } from '@fendles/core/values/groupBy'
import { NO_CONTENTS } from '@fendles/core/wire/restoreFendle'
import type { LibraryReader } from '../../database/port'
import { readFendleDelete } from '../fendles/fendleDeletes'
import type { FendleScope } from '../fendles/fendlePage'
import { JSON_LIST_SQL } from '../makeRead'

// Describes what people do with notes and fendles as a `LibraryChange`, to find out who will see more or less.

export type PlannedFiling = {
  /** Can include a new note that isn't saved yet. */
  noteIds: readonly NoteId[]
  added: readonly FendleId[]
  leaving: readonly FendleScope[]
}

export async function readFiling(
  db: LibraryReader,
  { noteIds, added, leaving }: PlannedFiling,
): Promise<LibraryChange> {
  const left = new Set<FendleId>()
  for (const { fendleId, onlyHere } of leaving) {
    const inside = onlyHere ? [] : await readFendlesInside(db, fendleId)
    for (const id of [fendleId, ...inside]) left.add(id)
  }
  const notes = (await readFilings(db, noteIds)).map(({ noteId, on }) => ({
    noteId,
    before: on,
    after: [...on.filter((id) => !left.has(id)), ...added],
  }))
  return { notes }
}

async function readFendlesInside(db: LibraryReader, fendleId: FendleId): Promise<FendleId[]> {
  const sql = Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL} SELECT id FROM inside`
  return (await db.getAll<{ id: FendleId }>(sql, [fendleId])).map(({ id }) => id)
}

/** A merge adds the kept note to the fendles of the folded note. */
export async function readMerge(
  db: LibraryReader,
  { keptId, foldedId }: { keptId: NoteId; foldedId: NoteId },
): Promise<LibraryChange> {
  const filings = await readFilings(db, [keptId, foldedId])
  const [kept = [], folded = []] = filings.map(({ on }) => on)
  return {
    notes: [
      { noteId: keptId, before: kept, after: [...kept, ...folded] },
      { noteId: foldedId, before: folded, after: [...kept, ...folded], joins: keptId },
    ],
  }
}

export async function readFendleMove(
  db: LibraryReader,
  { fendleId, intoId }: { fendleId: FendleId; intoId: FendleId | null },
): Promise<LibraryChange> {
  const fendle = await db.get<{ parentId: FendleId | null }>(
    Sql`SELECT parent_id AS parentId FROM categories WHERE id = ?`,
    [fendleId],
  )
  return { fendles: [{ fendleId, before: fendle, after: { parentId: intoId } }] }
}

/** A deleted fendle is restored, with the contents that this device remembers. */
export async function readFendleReturn(
  db: LibraryReader,
  fendleId: FendleId,
): Promise<LibraryChange> {
  const { restore = NO_CONTENTS } = (await readFendleDelete(db, fendleId)) ?? {}
  const fendles = await db.getAll<{ id: FendleId; parentId: FendleId | null }>(
    Sql`SELECT id, parent_id AS parentId FROM categories WHERE id = ? OR id IN ${JSON_LIST_SQL}`,
    [fendleId, JSON.stringify(restore.childIds)],
  )
  const contents = await db.getAll<{ id: NoteId }>(
    Sql`SELECT id FROM items WHERE deleted_at IS NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(restore.memberships.map(({ itemId }) => itemId))],
  )
  const filings = await readFilings(
    db,
    contents.map(({ id }) => id),
  )
  return {
    notes: filings.map(({ noteId, on }) => ({ noteId, before: on, after: [...on, fendleId] })),
    fendles: fendles.map(({ id, parentId }) =>
      id === fendleId
        ? { fendleId, before: null, after: { parentId } }
        : { fendleId: id, before: { parentId }, after: { parentId: fendleId } },
    ),
  }
}

/** A task is turned into a new note, on the same fendles as the note that the task belongs to. */
export async function readNoteOfTask(db: LibraryReader, taskId: ThingId): Promise<LibraryChange> {
  const task = await db.get<{ noteId: NoteId | null }>(
    Sql`SELECT ${chosenNoteIdSql(Sql`entities`)} AS noteId FROM entities WHERE id = ?`,
    [taskId],
  )
  const filings = await readFilings(db, task?.noteId ? [task.noteId] : [])
  return { notes: filings.map(({ on }) => ({ noteId: newId(), before: null, after: on })) }
}

/** A merge that the person accepts or undoes. */
export async function readMergeDecision(
  db: LibraryReader,
  mergeId: string,
): Promise<LibraryChange> {
  const pair = await readPair(db, mergeId)
  return pair ? readMerge(db, pair) : {}
}

/** The folded note returns to its own fendles. */
export async function readMergeUndo(db: LibraryReader, mergeId: string): Promise<LibraryChange> {
  const merge = await readPair(db, mergeId)
  const [kept, folded] = await readFilings(db, merge ? [merge.keptId, merge.foldedId] : [])
  if (!kept || !folded) return {}
  return { notes: [{ noteId: folded.noteId, before: kept.on, after: folded.on }] }
}

function readPair(db: LibraryReader, mergeId: string) {
  return db.get<{ keptId: NoteId; foldedId: NoteId }>(
    Sql`SELECT primary_item_id AS keptId, candidate_item_id AS foldedId
    FROM merge_suggestions WHERE id = ?`,
    [mergeId],
  )
}

export async function readSuggestedFendle(
  db: LibraryReader,
  suggestionId: string,
): Promise<LibraryChange> {
  const suggested = await db.get<{ parentId: FendleId | null; noteId: NoteId | null }>(
    Sql`SELECT parent_category_id AS parentId, source_item_id AS noteId
    FROM category_suggestions WHERE id = ?`,
    [suggestionId],
  )
  const { parentId = null, noteId = null } = suggested ?? {}
  const filings = await readFilings(db, noteId === null ? [] : [noteId])
  // Everyone who sees the parent fendle will see the new one.
  const added = parentId === null ? [] : [parentId]
  return {
    notes: filings.map(({ noteId, on }) => ({ noteId, before: on, after: [...on, ...added] })),
  }
}

/** Reads each note's fendles. For other people's notes, only fendles that the person can see. */
export async function readFilings(
  db: LibraryReader,
  noteIds: readonly NoteId[],
): Promise<{ noteId: NoteId; on: FendleId[] }[]> {
  // For the person's own notes, `shared_fendle_links` lags behind local changes, so don't use it.
  const filings = await db.getAll<{ noteId: NoteId; fendleId: FendleId }>(
    Sql`SELECT item_id AS noteId, category_id AS fendleId FROM item_categories
      WHERE deleted_at IS NULL AND item_id IN ${JSON_LIST_SQL}
    UNION SELECT item_id, fendle_id FROM shared_fendle_links
      WHERE item_id NOT IN (SELECT id FROM items) AND item_id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds), JSON.stringify(noteIds)],
  )
  const byNote = groupBy(filings, ({ noteId }) => noteId)
  return noteIds.map((noteId) => ({
    noteId,
    on: (byNote.get(noteId) ?? []).map(({ fendleId }) => fendleId),
  }))
}
