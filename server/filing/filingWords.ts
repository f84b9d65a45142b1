import { type AccountId, type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import {
  shared_fendle_copies,
  shared_fendle_links,
  shared_note_copies,
} from '@fendles/core/schema/sharingTables'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import { passOverDeletedAccounts } from '../storage/accountGuards'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { removeRows } from '../storage/removeRows'
import type { WordUse } from './bestFendle'
import { stemsOf, textOfNote } from './noteStems'

/** How much the words of a note count for its fendle, by how it came there. */
const GUESSED = 0.25
const CHOSEN = 1
/** Put right by hand after a guess of ours, so that the next note about the same goes there too. */
const CORRECTED = 6
/** What a fendle is called says more than what is written about it. */
const NAMED = 2
const DESCRIBED = 1

/** Every note has it, so it counts the notes. */
const ANY_WORD = ''
/** A word that more fendles use than this says nothing, and reading them all would take long. */
const MAX_FENDLES = 100
const CHANGES_AT_ONCE = 100

/** What something in the library adds to the words of a fendle. */
type Share = { fendle: FendleId; uses: number; stems: string[] }

/**
 * Which words the notes of each fendle use, so that filing a note reads no other one. Triggers note
 * what has changed, so no writer can forget it, and `catchUp` takes that in.
 */
export function createFilingWords(db: Database) {
  const isNew = !db.prepare(Sql`SELECT 1 FROM sqlite_schema WHERE name = 'filing_words'`).get()
  db.exec(STATEMENTS)
  passOverDeletedAccounts(db, 'filing_word_changes')
  if (isNew) {
    db.exec(Sql`INSERT INTO filing_word_changes SELECT account, id FROM categories;
      INSERT INTO filing_word_changes SELECT account, id FROM items WHERE true ON CONFLICT DO NOTHING`)
  }
  // What fendles are called says much and is soon read, also while a large library isn't.
  const changedFendles = db.prepare(Sql`SELECT id FROM categories CROSS JOIN filing_word_changes
    USING (account, id) WHERE account = ? LIMIT ${CHANGES_AT_ONCE}`)
  // The newest first, as ids begin with their time.
  const changedNotes = db.prepare(Sql`SELECT id FROM filing_word_changes WHERE account = ?
    ORDER BY id DESC LIMIT ${CHANGES_AT_ONCE}`)
  const changes = (account: AccountId) => {
    const found = changedFendles.all(account)
    return found.length > 0 ? found : changedNotes.all(account)
  }
  const forgetChange = db.prepare(Sql`DELETE FROM filing_word_changes WHERE account = ? AND id = ?`)
  const findShares = db.prepare(
    Sql`SELECT shares FROM filing_word_shares WHERE account = ? AND id = ?`,
  )
  const saveShares = db.prepare(Sql`INSERT OR REPLACE INTO filing_word_shares VALUES (?, ?, ?)`)
  const count = db.prepare(Sql`INSERT INTO filing_words VALUES (?, ?, ?, ?)
    ON CONFLICT DO UPDATE SET uses = uses + excluded.uses`)
  const forgetUnused = db.prepare(Sql`DELETE FROM filing_words
    WHERE account = ? AND stem = ? AND fendle = ? AND uses <= 0`)
  const addNumber = db.prepare(Sql`INSERT INTO filing_numbers (account, id) VALUES (?, ?)
    ON CONFLICT DO NOTHING`)
  const findNumber = db.prepare(Sql`SELECT number FROM filing_numbers WHERE account = ? AND id = ?`)
  const isCommon = db.prepare(Sql`SELECT 1 FROM filing_words WHERE account = ? AND stem = ?
    LIMIT 1 OFFSET ${MAX_FENDLES}`)
  // A cross join keeps its order: first the few uses, then the fendle of each.
  const usesOf = db.prepare(Sql`SELECT id, uses FROM filing_words AS words
    CROSS JOIN filing_numbers ON number = fendle WHERE words.account = ? AND stem = ?`)

  /** 0 for what has no words yet. */
  const numberOf = (account: AccountId, id: AccountId | FendleId = account) =>
    Number(findNumber.get(account, id)?.number ?? 0)

  function add(account: AccountId, shares: Share[], sign: 1 | -1): void {
    for (const id of [account, ...shares.map(({ fendle }) => fendle)]) addNumber.run(account, id)
    const owner = numberOf(account)
    for (const { fendle, uses, stems } of shares) {
      const number = numberOf(account, fendle)
      for (const stem of stems) {
        count.run(owner, stem, number, sign * uses)
        if (sign < 0) forgetUnused.run(owner, stem, number)
      }
    }
  }

  function takeIn(rows: AccountRows, id: FendleId): void {
    const { account } = rows
    const before = String(findShares.get(account, id)?.shares ?? '[]')
    const shares = sharesOf(rows, id)
    const after = JSON.stringify(shares)
    if (after === before) return
    add(account, JSON.parse(before), -1)
    add(account, shares, 1)
    saveShares.run(account, id, after)
  }

  function readUses(owner: number, stem: string): WordUse {
    const rows = usesOf.all(owner, stem) as { id: FendleId; uses: number }[]
    return new Map(rows.map(({ id, uses }) => [id, uses]))
  }

  return {
    /** Says whether it came to the end before that moment, by `performance.now()`. */
    catchUp(account: AccountId, end: number): boolean {
      const rows = accountRows(db, account)
      while (true) {
        const changed = changes(account)
        if (changed.length === 0) return true
        for (const { id } of changed) {
          if (performance.now() > end) return false
          takeIn(rows, idFrom(String(id)))
          forgetChange.run(account, id ?? null)
        }
      }
    },

    /** How many notes each fendle holds, weighted as their words are. */
    notes: (account: AccountId): WordUse => readUses(numberOf(account), ANY_WORD),

    /** The uses of each word that may tell where a text belongs. */
    usesIn(account: AccountId, text: string): WordUse[] {
      const owner = numberOf(account)
      return stemsOf(text)
        .filter((stem) => !isCommon.get(owner, stem))
        .map((stem) => readUses(owner, stem))
    },

    /** Takes away the words of an account, which nobody finds any more without its number. */
    forget: (account: AccountId) =>
      removeRows(db, { table: 'filing_words', column: 'account' }, numberOf(account)),
  }
}

function sharesOf(rows: AccountRows, id: FendleId): Share[] {
  const note = rows.find(notes, id)
  if (note) return note.deleted_at === null ? sharesOfNote(rows, note) : []
  const fendle = rows.find(fendles, id)
  if (fendle) return fendle.deleted_at === null ? sharesOfFendle(id, fendle) : []
  return sharesOfOthers(rows, id)
}

function sharesOfFendle(
  id: FendleId,
  { name, description }: { name: string | null; description: string | null },
): Share[] {
  return [
    { fendle: id, uses: NAMED, stems: stemsOf(name ?? '') },
    { fendle: id, uses: DESCRIBED, stems: stemsOf(description ?? '') },
  ]
}

/** What others share says where they would look for a note. */
function sharesOfOthers(rows: AccountRows, id: FendleId): Share[] {
  const [fendle] = rows.where(shared_fendle_copies, Sql`"fendle_id" = ?`, id)
  if (fendle) return sharesOfFendle(id, fendle)
  const note = rows.find(shared_note_copies, id)
  if (!note) return []
  const text = textOfNote({ title: note.title, content: note.content ?? '' })
  const stems = [ANY_WORD, ...stemsOf(text)]
  return rows
    .where(shared_fendle_links, Sql`"item_id" = ?`, id)
    .map(({ fendle_id: on }) => ({ fendle: on, uses: CHOSEN, stems }))
}

function sharesOfNote(rows: AccountRows, note: StoredRow<typeof notes>): Share[] {
  const filings = rows.where(noteFilings, Sql`"item_id" = ?`, note.id)
  const live = filings.filter(({ deleted_at }) => deleted_at === null)
  if (live.length === 0) return []
  const wasGuessed = filings.some((one) => one.deleted_at !== null && one.assigned_by === 'llm')
  const chosen = wasGuessed ? CORRECTED : CHOSEN
  const stems = [ANY_WORD, ...stemsOf(textOfNote(note))]
  return live.map(({ category_id: fendle, assigned_by }) => ({
    fendle,
    uses: assigned_by === 'llm' ? GUESSED : chosen,
    stems,
  }))
}

function noteChangeSql(table: Sql, columns: Sql, id: Sql): Sql {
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
  ${noteChangeSql(Sql`items`, Sql`title, content, deleted_at`, Sql`id`)}
  ${noteChangeSql(Sql`item_categories`, Sql`assigned_by, deleted_at`, Sql`item_id`)}
  ${noteChangeSql(Sql`categories`, Sql`name, description, deleted_at`, Sql`id`)}
  ${noteChangeSql(Sql`shared_fendle_copies`, Sql`name, description`, Sql`fendle_id`)}
  ${noteChangeSql(Sql`shared_note_copies`, Sql`title, content`, Sql`id`)}
  ${noteChangeSql(Sql`shared_fendle_links`, Sql`fendle_id`, Sql`item_id`)}`
