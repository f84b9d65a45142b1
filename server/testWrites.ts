import type { WriteContext } from '@fendles/client/writes/runWrite'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'

export async function changeText(
  ctx: WriteContext,
  id: NoteId,
  change: (text: string) => string,
): Promise<void> {
  const note = await ctx.tx.get<{ content: string }>(Sql`SELECT content FROM items WHERE id = ?`, [
    id,
  ])
  const contentBase = note?.content ?? ''
  const content = change(contentBase)
  await ctx.update(notes, id, { content, client_updated_at: ctx.now, updated_at: ctx.now })
  const payload = { content, contentBase }
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload })
}

export async function appendLine(
  ctx: WriteContext,
  { id, line }: { id: string; line: string },
): Promise<void> {
  await changeText(ctx, idFrom(id), (text) => `${text}\n\n${line}`)
}
