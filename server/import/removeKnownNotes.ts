import type { NoteId } from '@fendles/core/ids/recordId'
import { textAfterReimport, toNoteMarkdown } from '@fendles/core/import/toNoteMarkdown'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { yieldToRequests } from '../jobs/yieldToRequests'
import { createNoteWriter } from '../notes/actions/exportInThread'
import type { AccountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { prepared } from '../storage/prepared'
import { textKey, wordsKey } from './textKey'

const SLICE_MS = 10

type KnownNote = { id: NoteId; title: string | null; content: string }

const OF_BATCH_SQL = Sql`account = ? AND batch_id = ?`
const REMOVE_SQL = Sql`DELETE FROM import_notes WHERE ${OF_BATCH_SQL} AND text_key = ?`
const COUNT_SQL = Sql`UPDATE import_batches SET staged = staged - ?1, duplicates = duplicates + ?1
  WHERE account = ?2 AND id = ?3`

export function removeNotesByKey(
  { db, account }: AccountRows,
  batchId: string,
  textKeys: readonly string[],
): void {
  const removed = textKeys.reduce(
    (sum, key) => sum + Number(prepared(db, REMOVE_SQL).run(account, batchId, key).changes),
    0,
  )
  if (removed > 0) prepared(db, COUNT_SQL).run(removed, account, batchId)
}

/**
 * Removes notes from an import batch if the library has a note with the same title and text. Ignores notes from the
 * batch itself, which may contain several with the same text, and may have been imported in part when the server stopped.
 */
export async function removeKnownNotes(
  rows: AccountRows,
  batchId: string,
  stopped?: AbortSignal,
): Promise<void> {
  const { db, account } = rows
  // One note at a time, because some are as long as books.
  const next = prepared(
    db,
    Sql`SELECT id, title, content FROM items
      WHERE account = ? AND id > ? AND deleted_at IS NULL AND import_id IS NOT ?
      ORDER BY id LIMIT 1`,
  )
  const findSimilar = prepared(
    db,
    Sql`SELECT 1 FROM import_notes WHERE ${OF_BATCH_SQL} AND words_key = ? LIMIT 1`,
  )
  const write = createNoteWriter(account)
  let last: string | undefined = ''

  const removeAll = (notes: readonly KnownNote[]) =>
    removeNotesByKey(rows, batchId, notes.map(textKey))

  /** Removes exact duplicates from the batch. Returns library notes that are similar to a note still in the batch. */
  function compareSome(): KnownNote[] {
    const end = performance.now() + SLICE_MS
    const similarNotes: KnownNote[] = []
    while (last !== undefined && performance.now() < end) {
      const found = next.get(account, last, batchId) as KnownNote | undefined
      last = found?.id
      if (!found) break
      const note = { ...found, content: textAfterReimport(found.content) }
      removeAll([note])
      if (findSimilar.get(account, batchId, wordsKey(note))) similarNotes.push(note)
    }
    return similarNotes
  }

  while (last !== undefined && !stopped?.aborted) {
    const similarNotes = transaction(db, compareSome)
    if (similarNotes.length > 0) {
      // The batch may come from an export of this library, which changes some of the markup.
      const toExport = similarNotes.map(({ content }) => ({
        title: null,
        content,
        files: [],
        notes: {},
      }))
      const texts = await write(toExport)
      const exported = similarNotes.map((note, index) => {
        return { ...note, content: toNoteMarkdown(at(texts, index)) }
      })
      transaction(db, () => removeAll(exported))
    }
    await yieldToRequests()
  }
}
