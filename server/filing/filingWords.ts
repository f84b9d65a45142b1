import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { timeOf } from '@fendles/core/import/noteProperties'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import {
  shared_fendle_copies,
  shared_fendle_links,
  shared_note_copies,
} from '@fendles/core/schema/sharingTables'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import { ignoreDeletedAccounts } from '../storage/accountGuards'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { removeRows } from '../storage/removeRows'
import type { WordUse } from './findBestFendle'
import { stemsOf, textOfNote } from './noteStems'

/**
 * How much a note's words count for its fendle, depending on who filed it there: the server (a guess) or the person.
 */
const GUESSED_WEIGHT = 0.25
const CHOSEN_WEIGHT = 1
/** The person has corrected a guess. Counts more, so that similar notes go to the right fendle from now on. */
const CORRECTED_WEIGHT = 6
const NAME_WEIGHT = 2
const DESCRIPTION_WEIGHT = 1

/** An empty word that is added to every note, to count the notes of each fendle. */
const ANY_WORD = ''
/** Stands for all words together, to count how many each fendle uses. */
const ALL_WORDS = ' '
/** A word that occurs in more fendles than this is ignored, because it says little and is slow to read. */
const MAX_FENDLES = 100
const CHANGES_AT_ONCE = 100

/** The words that a note or fendle adds to the index. */
type Contribution = { fendle: FendleId; uses: number; stems: string[] }

/**
 * An index of the words used by the notes of each fendle, so that filing a note doesn't have to read all other notes.
 * Database triggers record what has changed, and `catchUp` updates the index.
 */
export function createFilingWords(db: Database) {
  const isNew = !db.prepare(Sql`SELECT 1 FROM sqlite_schema WHERE name = 'filing_words'`).get()
  db.exec(STATEMENTS)
  ignoreDeletedAccounts(db, 'filing_word_changes')
  if (isNew) {
    // Without "WHERE true", SQLite would read ON CONFLICT as a part of the SELECT.
    db.exec(Sql`INSERT INTO filing_word_changes SELECT account, id FROM categories;
      INSERT INTO filing_word_changes SELECT account, id FROM items WHERE true ON CONFLICT DO NOTHING`)
  }
  // Fendles come first: their names are quickly read and very helpful while a large library is still being indexed.
  const changedFendles = db.prepare(Sql`SELECT id FROM categories CROSS JOIN filing_word_changes
    USING (account, id) WHERE account = ? LIMIT ${CHANGES_AT_ONCE}`)
  // Most ids begin with the time of creation, so newer notes usually come first.
  const changedNotes = db.prepare(Sql`SELECT id FROM filing_word_changes WHERE account = ?
    ORDER BY id DESC LIMIT ${CHANGES_AT_ONCE}`)
  const changes = (account: AccountId) => {
    const found = changedFendles.all(account)
    return found.length > 0 ? found : changedNotes.all(account)
  }
  const forgetChange = db.prepare(Sql`DELETE FROM filing_word_changes WHERE account = ? AND id = ?`)
  const findContributions = db.prepare(
    Sql`SELECT shares FROM filing_word_shares WHERE account = ? AND id = ?`,
  )
  const saveContributions = db.prepare(
    Sql`INSERT OR REPLACE INTO filing_word_shares VALUES (?, ?, ?)`,
  )
  const addUses = db.prepare(Sql`INSERT INTO filing_words VALUES (?, ?, ?, ?)
    ON CONFLICT DO UPDATE SET uses = uses + excluded.uses`)
  const forgetUnused = db.prepare(Sql`DELETE FROM filing_words
    WHERE account = ? AND stem = ? AND fendle = ? AND uses <= 0`)
  const addNumber = db.prepare(Sql`INSERT INTO filing_numbers (account, id) VALUES (?, ?)
    ON CONFLICT DO NOTHING`)
  const findNumber = db.prepare(Sql`SELECT number FROM filing_numbers WHERE account = ? AND id = ?`)
  const isCommon = db.prepare(Sql`SELECT 1 FROM filing_words WHERE account = ? AND stem = ?
    LIMIT 1 OFFSET ${MAX_FENDLES}`)
  // `CROSS JOIN` makes SQLite find the few uses of the word first, and then the fendle of each.
  const usesOf = db.prepare(Sql`SELECT id, uses FROM filing_words AS words
    CROSS JOIN filing_numbers ON number = fendle WHERE words.account = ? AND stem = ?`)

  /** The number that the index uses for an account or fendle. 0 if it has none yet. */
  const numberOf = (account: AccountId, id: AccountId | FendleId = account) =>
    Number(findNumber.get(account, id)?.number ?? 0)

  function add(account: AccountId, contributions: Contribution[], sign: 1 | -1): void {
    for (const id of [account, ...contributions.map(({ fendle }) => fendle)])
      addNumber.run(account, id)
    const owner = numberOf(account)
    for (const { fendle, uses, stems } of contributions) {
      const number = numberOf(account, fendle)
      const count = (stem: string, added: number) => {
        addUses.run(owner, stem, number, sign * added)
        if (sign < 0) forgetUnused.run(owner, stem, number)
      }
      for (const stem of stems) count(stem, uses)
      count(ALL_WORDS, uses * stems.length)
    }
  }

  function updateWordsOf(rows: AccountRows, id: NoteId | FendleId): void {
    const { account } = rows
    const before = String(findContributions.get(account, id)?.shares ?? '[]')
    const contributions = contributionsOf(rows, id)
    const after = JSON.stringify(contributions)
    if (after === before) return
    add(account, JSON.parse(before), -1)
    add(account, contributions, 1)
    saveContributions.run(account, id, after)
  }

  function readUses(owner: number, stem: string): WordUse {
    const rows = usesOf.all(owner, stem) as { id: FendleId; uses: number }[]
    return new Map(rows.map(({ id, uses }) => [id, uses]))
  }

  return {
    /**
     * Updates the index until `end`, a time of `performance.now()`. Returns false if it isn't
     * complete by then.
     */
    catchUp(account: AccountId, end: number): boolean {
      const rows = accountRows(db, account)
      while (true) {
        const changed = changes(account)
        if (changed.length === 0) return true
        for (const { id } of changed) {
          if (performance.now() > end) return false
          updateWordsOf(rows, idFrom(String(id)))
          forgetChange.run(account, id ?? null)
        }
      }
    },

    /**
     * The number of notes on each fendle, weighted by who filed them: a note that the server filed
     * counts as `GUESSED_WEIGHT`.
     */
    noteCounts: (account: AccountId): WordUse => readUses(numberOf(account), ANY_WORD),

    /** The sum of all word uses on each fendle. */
    wordCounts: (account: AccountId): WordUse => readUses(numberOf(account), ALL_WORDS),

    /** For each relevant word of the text, how often each fendle uses it. */
    usesIn(account: AccountId, text: string): WordUse[] {
      const owner = numberOf(account)
      return comparedStems(text)
        .filter((stem) => !isCommon.get(owner, stem))
        .map((stem) => readUses(owner, stem))
    },

    /** Deletes an account's words. Call this before deleting its number from `filing_numbers`. */
    forget: (account: AccountId) =>
      removeRows(db, { table: 'filing_words', column: 'account' }, numberOf(account)),
  }
}

/**
 * Daily notes, whose title is a date, mention everything. Their stems begin with "/", so that they are only compared with
 * each other. Otherwise, notes about any subject would be filed with them. `text` is from `textOfNote`, so its first line
 * is empty if the note has no title. Such a note can begin with the date of an event.
 */
function comparedStems(text: string): string[] {
  const stems = stemsOf(text)
  const [title = ''] = text.split('\n', 1)
  const isDailyNote = timeOf(title.trim().replaceAll('_', '-'), 'UTC') !== ''
  return isDailyNote ? ['', ...stems].map((stem) => `/${stem}`) : stems
}

function contributionsOf(rows: AccountRows, id: NoteId | FendleId): Contribution[] {
  const note = rows.find(notes, id)
  if (note) return isEvidence(note) ? contributionsOfNote(rows, note) : []
  const fendle = rows.find(fendles, id)
  if (fendle) return fendle.deleted_at === null ? contributionsOfFendle(fendle.id, fendle) : []
  return contributionsOfSharedCopy(rows, id)
}

/** Uncertain guesses don't count. Otherwise, one wrong guess would draw all similar notes to the same fendle. */
function isEvidence(note: StoredRow<typeof notes>): boolean {
  return note.deleted_at === null && note.classification_is_guess === 0
}

function contributionsOfFendle(
  id: FendleId,
  { name, description }: { name: string | null; description: string | null },
): Contribution[] {
  return [
    { fendle: id, uses: NAME_WEIGHT, stems: stemsOf(name ?? '') },
    { fendle: id, uses: DESCRIPTION_WEIGHT, stems: stemsOf(description ?? '') },
  ]
}

/**
 * The words of a fendle or note that somebody else has shared. They are indexed so that other
 * people's fendles can be suggested for new notes.
 */
function contributionsOfSharedCopy(rows: AccountRows, id: NoteId | FendleId): Contribution[] {
  const [fendle] = rows.where(shared_fendle_copies, Sql`"fendle_id" = ?`, id)
  if (fendle) return contributionsOfFendle(fendle.fendle_id, fendle)
  const note = rows.find(shared_note_copies, id)
  if (!note) return []
  const text = textOfNote({ title: note.title, content: note.content ?? '' })
  const stems = [ANY_WORD, ...comparedStems(text)]
  return rows
    .where(shared_fendle_links, Sql`"item_id" = ?`, id)
    .map(({ fendle_id: on }) => ({ fendle: on, uses: CHOSEN_WEIGHT, stems }))
}

function contributionsOfNote(rows: AccountRows, note: StoredRow<typeof notes>): Contribution[] {
  const filings = rows.where(noteFilings, Sql`"item_id" = ?`, note.id)
  const live = filings.filter(({ deleted_at }) => deleted_at === null)
  if (live.length === 0) return []
  const wasGuessed = filings.some((one) => one.deleted_at !== null && one.assigned_by === 'llm')
  const chosen = wasGuessed ? CORRECTED_WEIGHT : CHOSEN_WEIGHT
  const stems = [ANY_WORD, ...comparedStems(textOfNote(note))]
  return live.map(({ category_id: fendle, assigned_by }) => ({
    fendle,
    uses: assigned_by === 'llm' ? GUESSED_WEIGHT : chosen,
    stems,
  }))
}

function recordChangesSql(table: Sql, columns: Sql, id: Sql): Sql {
  const events = [
    [Sql`INSERT`, Sql`NEW`],
    [Sql`UPDATE OF ${columns}`, Sql`NEW`],
    [Sql`DELETE`, Sql`OLD`],
  ] as const
  const triggers = events.map(
    ([event, row], index) => Sql`
      DROP TRIGGER IF EXISTS ${table}_filing_words_${index};
      CREATE TRIGGER ${table}_filing_words_${index} AFTER ${event} ON ${table} BEGIN
        INSERT INTO filing_word_changes VALUES (${row}.account, ${row}.${id}) ON CONFLICT DO NOTHING;
      END;`,
  )
  return joinSql(triggers, ' ')
}

const STATEMENTS = Sql`
  -- The index has millions of entries, so accounts and fendles are numbers there.
  CREATE TABLE IF NOT EXISTS filing_numbers (
    number INTEGER PRIMARY KEY AUTOINCREMENT, account TEXT NOT NULL, id TEXT NOT NULL,
    UNIQUE (account, id)
  ) STRICT;
  CREATE TABLE IF NOT EXISTS filing_words (
    account INTEGER NOT NULL, stem TEXT NOT NULL, fendle INTEGER NOT NULL, uses REAL NOT NULL,
    PRIMARY KEY (account, stem, fendle)
  ) STRICT, WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS filing_word_shares (
    account TEXT NOT NULL, id TEXT NOT NULL, shares TEXT NOT NULL, PRIMARY KEY (account, id)
  ) STRICT, WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS filing_word_changes (
    account TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (account, id)
  ) STRICT, WITHOUT ROWID;
  ${recordChangesSql(Sql`items`, Sql`title, content, classification_is_guess, deleted_at`, Sql`id`)}
  ${recordChangesSql(Sql`item_categories`, Sql`assigned_by, deleted_at`, Sql`item_id`)}
  ${recordChangesSql(Sql`categories`, Sql`name, description, deleted_at`, Sql`id`)}
  ${recordChangesSql(Sql`shared_fendle_copies`, Sql`name, description`, Sql`fendle_id`)}
  ${recordChangesSql(Sql`shared_note_copies`, Sql`title, content`, Sql`id`)}
  ${recordChangesSql(Sql`shared_fendle_links`, Sql`fendle_id`, Sql`item_id`)}`
