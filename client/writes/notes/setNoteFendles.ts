import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { at } from '@fendles/core/values/at'
import { isSameSet } from '@fendles/core/values/isSameSet'
import { OTHERS_WOULD_SEE_CODE } from '@fendles/core/wire/othersWouldSee'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'

export type FendleChange = { noteId: NoteId; before: FendleId[]; after: FendleId[]; opId: string }

/** Null if nothing changes. */
export async function setNoteFendles(
  ctx: WriteContext,
  { noteId, fendles }: { noteId: NoteId; fendles: readonly FendleId[] },
): Promise<FendleChange | null> {
  const [note] = await readFiledNotes(ctx.tx, [noteId])
  if (!note) {
    throw new WriteContractError(`Note ${noteId} is not on this computer, so it cannot be filed.`)
  }
  const [change] = await moveNotes(ctx, [note], () => fendles)
  return change ?? null
}

export async function moveNotes(
  ctx: WriteContext,
  notes: readonly FiledNote[],
  fendlesAfter: (current: FendleId[], noteId: NoteId) => readonly FendleId[],
): Promise<FendleChange[]> {
  const moves = notes.flatMap((note) => {
    const after = [...new Set(fendlesAfter(note.fendles, note.id))]
    return isSameSet(note.fendles, after) ? [] : { note, after }
  })
  if (moves.length === 0) return []

  const noteIds = JSON.stringify(moves.map(({ note }) => note.id))
  await saveFilings(
    ctx,
    moves.map(({ note, after }) => ({ noteId: note.id, before: note.fendles, after })),
  )
  await ctx.tx.execute(
    Sql`UPDATE items SET classification_status = 'corrected', classification_is_guess = 0,
      updated_at = ?1 WHERE id IN (SELECT value FROM json_each(?2))`,
    [ctx.now, noteIds],
  )
  // This move replaces filings that were refused because more people would see the notes.
  await ctx.tx.execute(
    Sql`DELETE FROM refused_writes WHERE code = ${quoteText(OTHERS_WOULD_SEE_CODE)}
      AND entity_id IN ${JSON_LIST_SQL}`,
    [noteIds],
  )
  const ops = await ctx.queueMany(
    moves.map(({ note, after }) => ({
      entity: 'correction',
      entityId: note.id,
      op: 'upsert',
      payload: {
        itemId: note.id,
        itemContent: note.content,
        field: 'categories',
        oldValue: note.fendles,
        newValue: after,
        expectedCategoryIds: note.fendles,
        expectedMembershipRevision: note.revision ?? undefined,
      },
    })),
  )
  const records = moves.map(({ note, after }, index) => ({
    noteId: note.id,
    before: note.fendles,
    after,
    opId: at(ops, index).opId,
    status: note.status,
    isGuess: note.isGuess,
  }))
  await ctx.tx.execute(
    Sql`INSERT INTO note_fendle_moves (op_id, item_id, before_category_ids, after_category_ids,
      status_before, was_guess, created_at)
    SELECT value ->> 'opId', value ->> 'noteId', value -> 'before', value -> 'after',
      value ->> 'status', value ->> 'isGuess', ? FROM json_each(?)`,
    [ctx.now, JSON.stringify(records)],
  )
  return records.map(({ noteId, before, after, opId }) => ({ noteId, before, after, opId }))
}

export type FiledNote = {
  id: NoteId
  isGone: number
  fendles: FendleId[]
  content: string
  status: string
  isGuess: number
  /** Changes on the server whenever the note's fendles change. */
  revision: number | null
}

/** Skips notes that aren't on this device or belong to someone else. */
export async function readFiledNotes(
  tx: LibraryReader,
  noteIds: readonly NoteId[],
): Promise<FiledNote[]> {
  const notes = await tx.getAll<Omit<FiledNote, 'fendles'> & { fendles: string }>(
    // The revision in the server's answer to an earlier move may be newer than the downloaded one.
    Sql`SELECT i.id, deleted_at IS NOT NULL AS isGone, content, classification_status AS status, classification_is_guess AS isGuess,
      (SELECT max(revision) FROM (SELECT i.membership_revision AS revision
        UNION ALL SELECT acknowledged_revision FROM note_fendle_moves WHERE item_id = i.id)
      ) AS revision,
      (SELECT json_group_array(category_id) FROM (SELECT category_id FROM item_categories
        WHERE item_id = i.id AND deleted_at IS NULL ORDER BY category_id)) AS fendles
    FROM items i WHERE id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
  return notes.map((note) => ({ ...note, fendles: JSON.parse(note.fendles) }))
}

type Filings = { noteId: NoteId; before: readonly string[]; after: readonly string[] }

/**
 * Saves the new filings. All of them count as chosen by the person, including unchanged ones that the server had
 * chosen.
 */
async function saveFilings({ tx, now }: WriteContext, notes: readonly Filings[]): Promise<void> {
  const pairsOf = (fendlesOf: (filings: Filings) => string[]) =>
    JSON.stringify(notes.flatMap((note) => fendlesOf(note).map((id) => [note.noteId, id])))
  // The "+" makes SQLite look up filings by note. By fendle, it would go through all notes of the fendle for each pair.
  const isOneOfPairs = Sql`id IN (SELECT f.id FROM json_each(?2) pair CROSS JOIN item_categories f
    ON f.item_id = pair.value ->> 0 AND +f.category_id = pair.value ->> 1 AND f.deleted_at IS NULL)`
  await tx.execute(
    Sql`UPDATE item_categories SET assigned_by = 'user', updated_at = ?1 WHERE ${isOneOfPairs}`,
    [now, pairsOf(({ before, after }) => before.filter((id) => after.includes(id)))],
  )
  await tx.execute(
    Sql`UPDATE item_categories SET deleted_at = ?1, updated_at = ?1 WHERE ${isOneOfPairs}`,
    [now, pairsOf(({ before, after }) => before.filter((id) => !after.includes(id)))],
  )
  // Adds the new filings, or restores them if they had been removed.
  await tx.execute(
    Sql`INSERT INTO item_categories (id, item_id, category_id, assigned_by, created_at, updated_at)
    SELECT value ->> 0 || '/' || (value ->> 1), value ->> 0, value ->> 1, 'user', ?1, ?1
    FROM json_each(?2) WHERE true
    ON CONFLICT (id) DO UPDATE SET item_id = excluded.item_id, category_id = excluded.category_id,
      assigned_by = excluded.assigned_by, created_at = excluded.created_at,
      updated_at = excluded.updated_at, deleted_at = NULL`,
    [now, pairsOf(({ before, after }) => after.filter((id) => !before.includes(id)))],
  )
}
