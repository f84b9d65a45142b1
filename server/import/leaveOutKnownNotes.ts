import { wordsThatComeBack } from '@fendles/core/import/ownMarkdown'
import { Sql } from '@fendles/core/schema/sql'
import { giveWay } from '../jobs/giveWay'
import type { AccountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { prepared } from '../storage/prepared'
import { textKey } from './textKey'

const SLICE_MS = 10

type KnownNote = { id: string; title: string | null; content: string }

/** Takes those out of a batch that the library has already, with the same title and words. */
export async function leaveOutKnownNotes(
  { db, account }: AccountRows,
  batchId: string,
  stopped?: AbortSignal,
): Promise<void> {
  // One at a time, as some are as long as books.
  const next = prepared(
    db,
    Sql`SELECT id, title, content FROM items
      WHERE account = ? AND id > ? AND deleted_at IS NULL ORDER BY id LIMIT 1`,
  )
  const leaveOut = prepared(
    db,
    Sql`DELETE FROM import_notes WHERE account = ? AND batch_id = ? AND text_key = ?`,
  )
  const count = prepared(
    db,
    Sql`UPDATE import_batches SET staged = staged - ?1, duplicates = duplicates + ?1
      WHERE account = ?2 AND id = ?3`,
  )
  let last: string | undefined = ''

  function compareSome(): void {
    const end = performance.now() + SLICE_MS
    let known = 0
    while (last !== undefined && performance.now() < end) {
      const note = next.get(account, last) as KnownNote | undefined
      last = note?.id
      if (!note) break
      const key = textKey({ ...note, content: wordsThatComeBack(note.content) })
      known += Number(leaveOut.run(account, batchId, key).changes)
    }
    if (known > 0) count.run(known, account, batchId)
  }

  while (last !== undefined && !stopped?.aborted) {
    transaction(db, compareSome)
    await giveWay()
  }
}
