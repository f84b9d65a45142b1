import { notes } from '@fendles/core/schema/notes'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import { note_text_docs } from '../../schema/deviceTables'
import { tableByName } from '../../schema/tables'
import type { StoredOp } from '../../upload/storedOp'
import { rowsTouchedByOp } from '../../writes/rowsTouchedByOp'
import type { WriteContext } from '../../writes/runWrite'
import { insertOlderRows, olderRowsBy, showOlderRows } from './olderRows'
import type { StoredLibrary } from './storedLibrary'
import { readableOp } from './storedOps'

type Unsent = {
  ops: StoredOp[]
  /** With typing that the server lacks. */
  typedNotes: string[]
}

/**
 * Brings the rows that unsent changes are about. They are on screen before the library has
 * downloaded, and stay if the server refuses the change that made them.
 */
export async function bringChangedRows(
  ctx: WriteContext,
  older: StoredLibrary,
  { ops, typedNotes }: Unsent,
): Promise<void> {
  const idsOf = new Map<string, Set<string>>([[notes.name, new Set(typedNotes)]])
  for (const { table, id } of ops.flatMap(readableOp).flatMap(rowsTouchedByOp)) {
    idsOf.set(table, (idsOf.get(table) ?? new Set()).add(id))
  }
  // In bulk, because the operations that made them come along too.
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

/** Where the documents of notes are, and by which column. */
const DOCUMENTS = [
  [note_text_docs, 'item_id'],
  [note_doc_downloads, 'note_id'],
] as const
