import type { NoteId } from '@fendles/core/ids/recordId'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../writes/runWrite'
import { markRowsForServerCopy } from '../writes/serverCopies'

const SERVER_ROWS = {
  shared_note_copies: Sql`id`,
  shared_note_details: Sql`id`,
  shared_fendle_links: Sql`item_id`,
  share_people: Sql`note_id`,
  note_people_actions: Sql`note_id`,
  note_doc_downloads: Sql`note_id`,
  note_looks: Sql`note_id`,
}

/** Removes a shared note that the person can no longer see. `createOriginalDownloader` removes the note's files. */
export async function forgetSharedNote(ctx: WriteContext, noteId: NoteId): Promise<void> {
  if (await ctx.tx.get(Sql`SELECT 1 FROM items WHERE id = ?`, [noteId])) return
  await ctx.tx.execute(Sql`DELETE FROM note_text_docs WHERE item_id = ?`, [noteId])
  await ctx.tx.execute(Sql`DELETE FROM activity_log WHERE item_id = ?`, [noteId])
  const tables = Object.entries(SERVER_ROWS)
  const selects = tables.map(
    ([table, column]) => Sql`SELECT ${quoteText(table)} AS "table", id FROM ${quoteIdent(table)}
      WHERE ${column} = ?1`,
  )
  const rows = await ctx.tx.getAll<{ table: string; id: string }>(joinSql(selects, ' UNION ALL '), [
    noteId,
  ])
  await ctx.bulk(async () => {
    for (const [table, column] of tables) {
      await ctx.tx.execute(Sql`DELETE FROM ${quoteIdent(table)} WHERE ${column} = ?`, [noteId])
    }
  })
  // If the note has been shared again in the meantime, the server still has these rows, and the sync engine restores
  // them.
  await markRowsForServerCopy(ctx.tx, rows)
}

/** Deletes the note's downloaded document, so that the sync engine restores it in the server's current version. */
export async function forgetDownloadedDocument(ctx: WriteContext, noteId: NoteId): Promise<void> {
  const rows = await ctx.tx.getAll<{ id: string }>(
    Sql`SELECT id FROM note_doc_downloads WHERE note_id = ?`,
    [noteId],
  )
  await ctx.bulk(async () => {
    await ctx.tx.execute(Sql`DELETE FROM note_doc_downloads WHERE note_id = ?`, [noteId])
  })
  await markRowsForServerCopy(
    ctx.tx,
    rows.map(({ id }) => ({ table: 'note_doc_downloads', id })),
  )
}
