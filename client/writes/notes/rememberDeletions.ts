import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { RECENTLY_DELETED_DAYS } from '@fendles/core/wire/recentlyDeleted'
import { DELETED_HERE_PREFIX } from '../../schema/deletedHere'
import type { WriteContext } from '../runWrite'

/**
 * How long this device remembers that a note or task was deleted on it. This is a little longer than a note can be
 * restored.
 */
const REMEMBERED_DAYS = RECENTLY_DELETED_DAYS + 1

/**
 * Remembers that these notes or tasks were deleted on this device, so that text typed in them before is deleted too. If
 * they were deleted on another device, such text restores them. `ids` is a JSON list.
 */
export async function rememberDeletions(
  { tx, now }: WriteContext,
  ids: string,
  deletedAt = now,
): Promise<void> {
  // Forget old deletions, except those of notes with unsent text, which would otherwise bring the notes back.
  const forgetBefore = isoNow(new Date(Date.parse(now) - REMEMBERED_DAYS * DAY_MS))
  await tx.execute(
    Sql`DELETE FROM client_state WHERE name GLOB ${quoteText(`${DELETED_HERE_PREFIX}*`)} AND value < ?
      AND substr(name, ${DELETED_HERE_PREFIX.length + 1}) NOT IN (SELECT item_id FROM note_text_updates)`,
    [forgetBefore],
  )
  await tx.execute(
    Sql`INSERT OR REPLACE INTO client_state (name, value)
    SELECT ${quoteText(DELETED_HERE_PREFIX)} || value, ?2 FROM json_each(?1)`,
    [ids, deletedAt],
  )
}

/** `ids` is a JSON list of restored notes. */
export async function forgetDeletions({ tx }: WriteContext, ids: string): Promise<void> {
  await tx.execute(
    Sql`DELETE FROM client_state
    WHERE name IN (SELECT ${quoteText(DELETED_HERE_PREFIX)} || value FROM json_each(?))`,
    [ids],
  )
}
