import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { Sql } from '@fendles/core/schema/sql'
import { RECENTLY_DELETED_DAYS } from '@fendles/core/wire/recentlyDeleted'
import { isInTextSql } from '../../reads/fileInText'
import { isOutOfTextSql } from '../../reads/waitingFiles'
import { files_to_send } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'

/** Lets those files go to the server that now stand among the saved words of their notes. */
export async function releaseFilesInText({ tx, now }: WriteContext): Promise<void> {
  await tx.execute(
    Sql`UPDATE files_to_send SET waits_for_reference = 0, updated_at = ?
    WHERE waits_for_reference = 1 AND ${isInTextSql(Sql`files_to_send.id`, Sql`item_id`)}`,
    [now],
  )
}

/**
 * The app ended before the words had them: these files stand beside the words then. Words that are
 * still to be sent may be newer than those of the note's row.
 */
export async function letGoFilesBesideText(ctx: WriteContext): Promise<void> {
  await releaseFilesInText(ctx)
  await ctx.tx.execute(
    Sql`UPDATE files_to_send SET waits_for_reference = 0, display_inline = 0, updated_at = ?
    WHERE waits_for_reference = 1 AND item_id NOT IN (SELECT item_id FROM note_text_updates)`,
    [ctx.now],
  )
}

/**
 * Forgets files that were deleted from the words before they could be sent, once nobody can bring
 * them back any more. The next sweep takes their bytes.
 */
export async function forgetDeletedFiles({ tx, now }: WriteContext): Promise<void> {
  const since = isoNow(new Date(Date.parse(now) - RECENTLY_DELETED_DAYS * DAY_MS))
  await tx.execute(
    Sql`DELETE FROM files_to_send WHERE updated_at < ? AND ${isOutOfTextSql(Sql`files_to_send`)}`,
    [since],
  )
}

/** Shows files beside the words after all, which didn't take them. */
export async function showFilesBeside(ctx: WriteContext, ids: readonly string[]): Promise<void> {
  const beside = { waits_for_reference: false, display_inline: false, updated_at: ctx.now }
  for (const id of ids) await ctx.update(files_to_send, id, beside)
}
