import { notes } from '@fendles/core/schema/notes'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import { note_text_docs } from '../../schema/deviceTables'
import { tableByName } from '../../schema/tables'
import type { StoredOp } from '../../schema/uploadQueue'
import { rowsTouchedByOp } from '../../writes/rowsTouchedByOp'
import type { WriteContext } from '../../writes/runWrite'
import { insertOlderRows, olderRowsBy, showOlderRows } from './olderRows'
import type { StoredLibrary } from './storedLibrary'
import { readableOp } from './storedOps'

type Unsent = {
  ops: StoredOp[]
  typedNotes: string[]
}

/**
 * Copies the rows of unsent changes from the older library. Otherwise, a new note would be missing
 * until the server has it, or for good if the server refuses it.
 */
export async function copyChangedRows(
  ctx: WriteContext,
  older: StoredLibrary,
  { ops, typedNotes }: Unsent,
): Promise<void> {
  const idsOf = new Map<string, Set<string>>([[notes.name, new Set(typedNotes)]])
  for (const { table, id } of ops.flatMap(readableOp).flatMap(rowsTouchedByOp)) {
    idsOf.set(table, (idsOf.get(table) ?? new Set()).add(id))
  }
  // `bulk` keeps the rows from being queued again: `copyDeviceOnlyData` copies the upload queue.
  await ctx.bulk(async () => {
    for (const [name, values] of idsOf) {
      const table = tableByName(name)
      if (!table) continue
      await showOlderRows(ctx.tx, table, await olderRowsBy(older, { table, column: 'id', values }))
    }
    const noteIds = idsOf.get(notes.name) ?? []
    for (const [table, column] of DOCUMENTS) {
      const rows = await olderRowsBy(older, { table, column, values: noteIds })
      await insertOlderRows(ctx.tx, table, rows)
    }
  })
}

const DOCUMENTS = [
  [note_text_docs, 'item_id'],
  [note_doc_downloads, 'note_id'],
] as const
