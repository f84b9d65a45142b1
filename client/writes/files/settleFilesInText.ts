import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { isInTextSql } from '@fendles/core/files/fileInText'
import { FILE_PROBLEMS } from '@fendles/core/files/uploadFailures'
import { Sql } from '@fendles/core/schema/sql'
import { CUT_FILE_DAYS } from '@fendles/core/wire/recentlyDeleted'
import { isRemovedFromTextSql } from '../../reads/files/waitingFiles'
import { files_to_send } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'

/** The file's content isn't stored yet. */
const IS_COMING_SQL = Sql`(byte_size = 0 AND copy_of IS NULL)`

/** Releases files for upload once the saved text of their notes contains them. */
export async function releaseFilesInText({ tx, now }: WriteContext): Promise<void> {
  await tx.execute(
    Sql`UPDATE files_to_send SET waits_for_reference = 0, updated_at = ?
    WHERE waits_for_reference = 1 AND NOT ${IS_COMING_SQL} AND ${isInTextSql(Sql`files_to_send.id`, Sql`item_id`)}`,
    [now],
  )
}

/**
 * Shows files below the text if the app was killed before the text contained them. Skips notes with
 * unsent text, because that text may contain the files even if `items.content` doesn't yet. Files
 * whose content wasn't stored by then are lost, which their notes show.
 *
 * Copies stay hidden. They only come with pasted text, so if the text doesn't contain them, the person has undone that.
 */
export async function settleInterruptedFiles(ctx: WriteContext): Promise<void> {
  await ctx.tx.execute(
    Sql`UPDATE files_to_send
    SET waits_for_reference = 0, state = 'failed', last_error = ?, updated_at = ?
    WHERE waits_for_reference = 1 AND ${IS_COMING_SQL}`,
    [FILE_PROBLEMS.fileGone, ctx.now],
  )
  await releaseFilesInText(ctx)
  await ctx.tx.execute(
    Sql`UPDATE files_to_send SET waits_for_reference = 0, display_inline = copy_of IS NOT NULL, updated_at = ?
    WHERE waits_for_reference = 1 AND item_id NOT IN (SELECT item_id FROM note_text_updates)`,
    [ctx.now],
  )
}

/** These files are retried now, and the earlier problem may be over. If it isn't, people are told again. */
export async function forgetProblems({ tx }: WriteContext): Promise<void> {
  await tx.execute(
    Sql`UPDATE files_to_send SET last_error = NULL WHERE state = 'waiting' AND last_error IS NOT NULL`,
  )
}

/**
 * Forgets files that were deleted from the text before they could be uploaded, once the deletion can
 * no longer be undone. `sweepFiles` deletes their bytes later.
 */
export async function forgetDeletedFiles({ tx, now }: WriteContext): Promise<void> {
  const since = isoNow(new Date(Date.parse(now) - CUT_FILE_DAYS * DAY_MS))
  await tx.execute(
    Sql`DELETE FROM files_to_send WHERE updated_at < ? AND ${isRemovedFromTextSql(Sql`files_to_send`)}`,
    [since],
  )
}

/** For a file that couldn't be added to the text. */
export async function showFileBelowText(ctx: WriteContext, id: string): Promise<void> {
  const changes = { waits_for_reference: false, display_inline: false, updated_at: ctx.now }
  await ctx.update(files_to_send, id, changes)
}
