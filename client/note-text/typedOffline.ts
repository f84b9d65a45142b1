import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../database/port'

const TYPING_MS = 10_000

/** Text typed before this time counts as written offline: the person may not have seen what others have changed. */
export function typingStartedAt(): string {
  return isoNow(new Date(Date.now() - TYPING_MS))
}

/** When the note's unsent text was last changed. Undefined if the person may still be typing. */
export async function typedOfflineAt(
  db: LibraryReader,
  noteId: NoteId,
): Promise<string | undefined> {
  const last = await db.get<{ typedAt: string | null }>(
    Sql`SELECT max(created_at) AS typedAt FROM note_text_updates WHERE item_id = ?`,
    [noteId],
  )
  return last?.typedAt && last.typedAt < typingStartedAt() ? last.typedAt : undefined
}
