import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { putsNoteOnFendles } from '@fendles/core/wire/putsNoteOnFendles'
import type { LibraryTransaction } from '../../database/port'
import { KNOWN_READERS_PREFIX, NOTE_AND_FENDLES_SQL } from '../../reads/sharing/newReaders'
import { fendlesAboveSql } from '../../reads/sharing/sharedCopies'
import type { WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'

/**
 * Remembers who can see a shared fendle when the person adds a note to it, so that Home can report people who join
 * later.
 */
export const rememberReadersOfNotes: SettleStep = {
  async ended(tx, ops) {
    const filings = ops.filter(putsNoteOnFendles)
    const ofNewNotes = filings.flatMap((op) =>
      op.entity === 'item_category' ? [op.payload.categoryId] : [],
    )
    const ofMoves = filings.flatMap((op) =>
      op.entity === 'correction'
        ? op.payload.newValue.filter((id) => !op.payload.oldValue.includes(id))
        : [],
    )
    // The person wasn't shown who can see a new note. So if the fendle already has a list of known
    // readers, don't add people who joined since: Home still has to report them.
    await rememberReaders(tx, ofNewNotes, KNOWN_AND_STILL_THERE_SQL)
    // When they move a note, they are shown everyone who will see it.
    await rememberReaders(tx, ofMoves)
  },
}

/** Hides Home's notice that new people can see a fendle. */
export function markNewReadersSeen({ tx }: WriteContext, fendleId: FendleId): Promise<void> {
  return rememberReaders(tx, [fendleId])
}

/** Remembers who can read a note while the person writes in it, so that its page can report people who join later. */
export async function rememberReadersOfText({ tx }: WriteContext, noteId: NoteId): Promise<void> {
  await rememberReaders(tx, await idsOfNoteAndFendles(tx, noteId), KNOWN_AND_STILL_THERE_SQL)
}

/** Hides the notice on a note's page that new people can read it. */
export async function markNewReadersOfNoteSeen(
  { tx }: WriteContext,
  noteId: NoteId,
): Promise<void> {
  await rememberReaders(tx, await idsOfNoteAndFendles(tx, noteId))
}

async function idsOfNoteAndFendles(tx: LibraryTransaction, noteId: NoteId) {
  const found = await tx.getAll<{ id: NoteId | FendleId }>(NOTE_AND_FENDLES_SQL, [noteId])
  return found.map(({ id }) => id)
}

const KNOWN_AND_STILL_THERE_SQL = Sql`(SELECT json_group_array(value)
  FROM json_each(client_state.value) WHERE value IN (SELECT value FROM json_each(excluded.value)))`

async function rememberReaders(
  tx: LibraryTransaction,
  ids: readonly (FendleId | NoteId)[],
  newValue = Sql`excluded.value`,
): Promise<void> {
  if (ids.length === 0) return
  // The person decides alone who can see their own notes and fendles, so nobody joins those unexpectedly.
  const ofOthers = Sql`SELECT value AS id FROM json_each(?) WHERE value IN (
    SELECT fendle_id FROM shared_fendle_copies UNION ALL SELECT id FROM shared_note_copies)`
  // A note that is only shared through its fendles gets an empty list. If the owner later shares the note itself, these
  // people count as new.
  await tx.execute(
    Sql`INSERT INTO client_state (name, value)
    WITH RECURSIVE ${fendlesAboveSql(ofOthers)}
    SELECT ${quoteText(KNOWN_READERS_PREFIX)} || above.fendle,
      json_group_array(DISTINCT user_id) FILTER (WHERE user_id IS NOT NULL)
    FROM above LEFT JOIN share_people p ON p.fendle_id = above.id OR p.note_id = above.id
    GROUP BY above.fendle
    ON CONFLICT (name) DO UPDATE SET value = ${newValue}`,
    [JSON.stringify(ids)],
  )
}
