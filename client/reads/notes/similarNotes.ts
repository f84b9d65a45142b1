import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { foldLetters } from '@fendles/core/search/foldLetters'
import { makeRead, type Read } from '../makeRead'

const MIN_WORD_LENGTH = 4
const MAX_WORDS = 200

/**
 * Finds the fendles with the most notes that are similar to a given note, and counts these notes.
 * Similar notes contain one of the given note's rarest words. Words that are in only one note are
 * ignored, because that is usually the given note. So are words in more than 2% of all notes.
 */
export function fendlesOfSimilarNotesRead(
  noteId: NoteId,
  text: string,
): Read<{ fendleId: FendleId; noteCount: number }> {
  const words = new Set(foldLetters(text.normalize('NFC')).split(' '))
  const longWords = [...words].filter((word) => word.length >= MIN_WORD_LENGTH).slice(0, MAX_WORDS)
  return makeRead(
    Sql`WITH words AS (SELECT term FROM items_fts_vocab
        WHERE term IN (SELECT value FROM json_each(?1))
          AND doc BETWEEN 2 AND 2 + (SELECT count(*) FROM items_fts_docsize) / 50
        ORDER BY doc LIMIT 6),
      similar AS (SELECT rowid FROM items_fts WHERE items_fts MATCH
        (SELECT ifnull(group_concat('"' || term || '"', ' OR '), '""') FROM words))
    SELECT ic.category_id AS fendleId, count(*) AS noteCount
    FROM similar CROSS JOIN items i ON i.rowid = similar.rowid
      JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
    WHERE i.id <> ?2 AND i.status <> 'archived'
    GROUP BY ic.category_id ORDER BY noteCount DESC, ic.category_id LIMIT 8`,
    [JSON.stringify(longWords), noteId],
  )
}
