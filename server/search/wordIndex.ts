import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { cutToBytes } from '@fendles/core/values/cutToBytes'
import type { StoredFiles } from '../files/storedFiles'
import { isNumber, stemmedWords } from '../filing/noteStems'
import { createChangedNotes } from '../jobs/changedNotes'
import { nextTurn } from '../jobs/nextTurn'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { shortestFirst, textsOfNote } from './noteTexts'
import { type Concept, matchesAsPrefix } from './synonyms'

/** How much of a note is read. Enough for two of the longest files. */
export const MAX_INDEXED_LENGTH = 500_000
/**
 * How much of a note's different words is indexed. Counted in bytes, because a Chinese character has three bytes and
 * takes as long to index as three letters.
 */
const MAX_WORDS_BYTES = 100_000
/** The score for a synonym, or for "parrot" in a search for "parro". An exact match scores 1. */
const SYNONYM_SCORE = 0.6
/** Too little to change the order of notes with different scores. */
const TIE_BREAKER = 1e-6
/** How many notes are read in one go before other requests get a turn. */
const NOTES_AT_ONCE = 5000
/** How many database pages SQLite rewrites in one go while it removes deleted words. */
const PAGES_AT_ONCE = 50

/** An index of the words in notes, including their web pages, pictures and recordings. Ignores word endings. */
export function createWordIndex(
  db: Database,
  files: StoredFiles,
  onRead: (account: AccountId, noteId: NoteId) => void,
) {
  db.exec(TABLES_SQL)
  const changed = createChangedNotes(db, Sql`note_word_changes`, [
    {
      table: Sql`items`,
      columns: Sql`title, content, place_label, deleted_at`,
      noteColumn: Sql`id`,
    },
    {
      table: Sql`note_sources`,
      columns: Sql`caption, transcript, image_text, summary`,
      noteColumn: Sql`item_id`,
    },
    { table: Sql`source_words`, columns: Sql`blocks`, noteColumn: Sql`note_id` },
    { table: Sql`file_words`, columns: Sql`words, description, item_id`, noteColumn: Sql`item_id` },
    { table: Sql`attachments`, columns: Sql`item_id, deleted_at`, noteColumn: Sql`item_id` },
    {
      table: Sql`recordings`,
      columns: Sql`transcript_text, item_id, deleted_at`,
      noteColumn: Sql`item_id`,
    },
    { table: Sql`item_entities`, columns: Sql`deleted_at`, noteColumn: Sql`item_id` },
    { table: Sql`entities`, columns: Sql`name, kind, deleted_at` },
  ])
  const addRow = db.prepare(
    Sql`INSERT INTO note_word_rows (account, note) VALUES (?, ?) RETURNING id`,
  )
  const forget = db.prepare(Sql`DELETE FROM note_word_rows WHERE account = ? AND note = ?`)
  const addWords = db.prepare(Sql`INSERT INTO note_words (rowid, account, words) VALUES (?, ?, ?)`)
  const count = db.prepare(Sql`SELECT count(*) AS notes FROM note_word_rows WHERE account = ?`)
  // Returned as one JSON list, because common words occur in tens of thousands of notes and a row for each would take
  // ten times as long.
  const rowsWithWords = db.prepare(Sql`SELECT json_group_array(rowid) AS ids FROM note_words
    WHERE note_words MATCH ?`)
  const anyRowWithWords = db.prepare(Sql`SELECT 1 FROM note_words WHERE note_words MATCH ? LIMIT 1`)
  const notesOf = db.prepare(Sql`SELECT json_group_array(json_array(id, note)) AS notes
    FROM note_word_rows WHERE id IN (SELECT value FROM json_each(?))`)

  const mergeSome = db.prepare(Sql`INSERT INTO note_words (note_words, rank) VALUES ('merge', ?)`)
  const allChanges = db.prepare(Sql`SELECT total_changes() AS count`)

  /** Returns the number of changed rows, which is at least 2 if anything was merged. */
  function merge(pages: number): number {
    const before = Number(allChanges.get()?.count)
    mergeSome.run(pages)
    return Number(allChanges.get()?.count) - before
  }

  function indexNote(rows: AccountRows, id: NoteId): void {
    const { account } = rows
    forget.run(account, id)
    onRead(account, id)
    const note = rows.find(notes, id)
    if (!note || note.deleted_at !== null) return
    const text = shortestFirst(textsOfNote(rows, files, note))
      .map((one) => one.text)
      .join('\n')
    const added = addRow.get(account, id)
    addWords.run(added?.id ?? null, tokenOf(account), stemsIn(text).join(' '))
  }

  return {
    /** Updates the index until the given time, as measured by `performance.now()`. Returns whether it is complete. */
    catchUp(account: AccountId, end: number): boolean {
      const rows = accountRows(db, account)
      return changed.processEach(account, end, (id) => indexNote(rows, id))
    },

    takeTurns: changed.takeTurns,

    /** Gradually rewrites the index, because it would otherwise keep deleted words for a long time. */
    *forgetDeleted(): Generator<void> {
      // A negative number makes SQLite start a merge of the whole index.
      let changes = merge(-PAGES_AT_ONCE)
      while (changes > 1) {
        yield
        changes = merge(PAGES_AT_ONCE)
      }
    },

    isInAnyNote(account: AccountId, { stem, synonyms }: Concept): boolean {
      const anyOf = [prefixQuery(stem), ...synonyms.map(quoted)].join(' OR ')
      return (
        anyRowWithWords.get(`account : ${tokenOf(account)} AND words : (${anyOf})`) !== undefined
      )
    },

    /**
     * Scores each note from 0 to 1. Rare words count more than common ones. Among notes with equal scores, those that
     * contain every word of `text` come first.
     */
    async search(account: AccountId, concepts: Concept[], text = ''): Promise<Map<NoteId, number>> {
      const all = Number(count.get(account)?.notes ?? 0)
      const scores = new Map<number, number>()
      let maxScore = 0
      const findRows = (query: string): number[] => {
        const row = rowsWithWords.get(`account : ${tokenOf(account)} AND words : (${query})`)
        return JSON.parse(String(row?.ids))
      }
      for (const { stem, synonyms } of concepts) {
        await nextTurn()
        const exactMatches = new Set(findRows(quoted(stem)))
        await nextTurn()
        const matches = findRows([prefixQuery(stem), ...synonyms.map(quoted)].join(' OR '))
        // A number that no note contains is ignored, so that "hotel 2027" still finds the hotels.
        if (matches.length === 0 && isNumber(stem)) continue
        const weight = Math.log(1 + all / Math.max(1, matches.length))
        maxScore += weight
        for (const id of matches) {
          scores.set(
            id,
            (scores.get(id) ?? 0) + weight * (exactMatches.has(id) ? 1 : SYNONYM_SCORE),
          )
        }
      }
      const allWords = [...stemmedWords(text)].map(({ stem }) => prefixQuery(stem))
      if (allWords.length > concepts.length) {
        for (const id of findRows(allWords.join(' AND '))) {
          const score = scores.get(id)
          if (score !== undefined) scores.set(id, score + TIE_BREAKER)
        }
      }
      const scoreByNote = new Map<NoteId, number>()
      const rowIds = [...scores.keys()]
      for (let from = 0; from < rowIds.length; from += NOTES_AT_ONCE) {
        await nextTurn()
        const ids = JSON.stringify(rowIds.slice(from, from + NOTES_AT_ONCE))
        const rows: [number, string][] = JSON.parse(String(notesOf.get(ids)?.notes))
        for (const [id, note] of rows)
          scoreByNote.set(idFrom(note), (scores.get(id) ?? 0) / maxScore)
      }
      return scoreByNote
    },
  }
}

function quoted(stem: string): string {
  return `"${stem.replaceAll('"', '')}"`
}

function prefixQuery(stem: string): string {
  return matchesAsPrefix(stem) ? `${quoted(stem)}*` : quoted(stem)
}

function stemsIn(text: string): string[] {
  // Leaves out repeated words first, because finding the stem of each takes most of the time.
  const words = [...new Set(text.slice(0, MAX_INDEXED_LENGTH).split(/[ \n]/))].join(' ')
  const some = cutToBytes(words, MAX_WORDS_BYTES)
  return [...new Set(stemmedWords(some).map(({ stem }) => stem))]
}

/** The account's id as a single word of the index. */
function tokenOf(account: AccountId): string {
  return `a${account.replace(/[^a-z0-9]/gi, '')}`
}

const TABLES_SQL = Sql`
  CREATE VIRTUAL TABLE IF NOT EXISTS note_words USING fts5(
    account, words, content='', contentless_delete=1, tokenize='unicode61 remove_diacritics 2');
  CREATE TABLE IF NOT EXISTS note_word_rows (
    id INTEGER PRIMARY KEY, account TEXT NOT NULL, note TEXT NOT NULL, UNIQUE (account, note)
  ) STRICT;
  CREATE TRIGGER IF NOT EXISTS note_words_forgotten AFTER DELETE ON note_word_rows BEGIN
    DELETE FROM note_words WHERE rowid = OLD.id;
  END;
  CREATE TRIGGER IF NOT EXISTS note_words_of_purged AFTER DELETE ON items BEGIN
    DELETE FROM note_word_rows WHERE account = OLD.account AND note = OLD.id;
  END`
