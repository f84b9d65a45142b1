import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { Sql } from '@fendles/core/schema/sql'
import { RECENTLY_DELETED_DAYS } from '@fendles/core/wire/recentlyDeleted'
import type { LibraryDatabase } from '../database/port'

const KNOWN_NOTES_SQL = Sql`SELECT id FROM items UNION ALL SELECT id FROM shared_note_copies`

/**
 * Removes the text and the activity log of notes that the server has erased. Notes with text that was never sent keep
 * their text.
 */
export async function forgetErasedNotes(db: LibraryDatabase): Promise<void> {
  // Before the first sync has finished, a note may be missing only because it hasn't been downloaded yet.
  if (!db.powersync.currentStatus.hasSynced) return
  // The server erases a note `RECENTLY_DELETED_DAYS` after it was deleted. So rows written after
  // `before` can't belong to an erased note.
  const before = isoNow(new Date(Date.now() - RECENTLY_DELETED_DAYS * DAY_MS))
  await db.execute(
    Sql`DELETE FROM note_text_docs WHERE updated_at < ? AND item_id IN (
      SELECT item_id FROM note_text_docs EXCEPT SELECT item_id FROM note_text_updates
      EXCEPT SELECT id FROM (${KNOWN_NOTES_SQL}))`,
    [before],
  )
  await db.execute(
    Sql`DELETE FROM activity_log WHERE created_at < ? AND item_id NOT IN (${KNOWN_NOTES_SQL})`,
    [before],
  )
}
