import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { normalizeForeignMarkdown } from '@fendles/core/import/normalizeForeignMarkdown'
import { textAfterReimport, toNoteMarkdown } from '@fendles/core/import/toNoteMarkdown'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { yieldToRequests } from '../jobs/yieldToRequests'
import { createNoteWriter } from '../notes/actions/exportInThread'
import type { AccountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { prepared } from '../storage/prepared'
import { import_notes } from '../storage/serverTables'
import { textKey, wordsKey } from './textKey'

const SLICE_MS = 10

type KnownNote = { id: NoteId; title: string | null; content: string; source_url: string | null }

type WithLink = { id: NoteId; link: string }

const OF_BATCH_SQL = Sql`account = ? AND batch_id = ?`
const REMOVE_SQL = Sql`DELETE FROM import_notes WHERE ${OF_BATCH_SQL} AND text_key = ?`
const COUNT_SQL = Sql`UPDATE import_batches SET staged = staged - ?1, duplicates = duplicates + ?1
  WHERE account = ?2 AND id = ?3`
const COUNT_IMPORTED_SQL = Sql`UPDATE import_batches SET imported = imported + 1
  WHERE account = ? AND id = ?`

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
 *
 * A note whose link the library's note lacks stays in the batch, because earlier versions of the server lost links in
 * headings. With `addsLinks`, the library's note gets the link, which counts as an imported note.
 */
export async function removeKnownNotes(
  rows: AccountRows,
  batchId: string,
  { addsLinks = false, stopped }: { addsLinks?: boolean; stopped?: AbortSignal } = {},
): Promise<void> {
  const { db, account } = rows
  // One note at a time, because some are as long as books.
  const next = prepared(
    db,
    Sql`SELECT id, title, content, source_url FROM items
      WHERE account = ? AND id > ? AND deleted_at IS NULL AND import_id IS NOT ?
      ORDER BY id LIMIT 1`,
  )
  const findSimilar = prepared(
    db,
    Sql`SELECT 1 FROM import_notes WHERE ${OF_BATCH_SQL} AND words_key = ? LIMIT 1`,
  )
  const findWithLink = prepared(
    db,
    Sql`SELECT id, link FROM import_notes WHERE ${OF_BATCH_SQL} AND text_key = ? AND link IS NOT NULL
      ORDER BY "position" LIMIT 1`,
  )
  const write = createNoteWriter(account)
  let last: string | undefined = ''

  const removeAll = (notes: readonly KnownNote[]) =>
    removeNotesByKey(rows, batchId, notes.map(textKey))

  function lacksLink({ id, content, source_url }: KnownNote, textKey: string): boolean {
    // Without a link of its own, a note has the first one in its text.
    if (source_url !== linkForNote({ content })) return false
    const found = findWithLink.get(account, batchId, textKey) as WithLink | undefined
    if (!found || found.link === source_url) return false
    if (addsLinks) {
      rows.update(notes, id, { source_url: found.link, updated_at: isoNow() })
      rows.remove(import_notes, found.id)
      prepared(db, COUNT_IMPORTED_SQL).run(account, batchId)
    }
    return true
  }

  /** Removes exact duplicates from the batch. Returns library notes that are similar to a note still in the batch. */
  function compareSome(): KnownNote[] {
    const end = performance.now() + SLICE_MS
    const similarNotes: KnownNote[] = []
    while (last !== undefined && performance.now() < end) {
      const found = next.get(account, last, batchId) as KnownNote | undefined
      last = found?.id
      if (!found) break
      const note = { ...found, content: textAfterReimport(found.content) }
      if (lacksLink(found, textKey(note))) continue
      removeAll([note])
      // Earlier versions converted less HTML, so the same file gives another text today.
      if (note.content.includes('<'))
        removeAll([{ ...note, content: toNoteMarkdown(note.content) }])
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
      const converted = similarNotes.flatMap((note, index) =>
        // Earlier versions converted less Markdown too, such as links on two lines.
        [at(texts, index), normalizeForeignMarkdown(note.content)].map((text) => {
          return { ...note, content: toNoteMarkdown(text) }
        }),
      )
      transaction(db, () => removeAll(converted))
    }
    await yieldToRequests()
  }
}
