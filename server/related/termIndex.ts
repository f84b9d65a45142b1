import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_sources } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { createChangedNotes } from '../jobs/changedNotes'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { type Term, type TermKind, termsOf } from './noteTerms'

export type SharedTerm = { kind: TermKind; label: string; otherId: NoteId; otherLabel: string }

export type TermIndex = ReturnType<typeof createTermIndex>

/** An index of the terms in each note, so that related notes can be found without reading their texts. */
export function createTermIndex(db: Database) {
  db.exec(TABLE_SQL)
  const changed = createChangedNotes(db, Sql`note_term_changes`, [
    {
      table: Sql`items`,
      columns: Sql`title, content, enrichment, source_url, deleted_at`,
      noteColumn: Sql`id`,
    },
    { table: Sql`note_sources`, columns: Sql`author, deleted_at`, noteColumn: Sql`item_id` },
  ])
  const deleteTerms = db.prepare(Sql`DELETE FROM note_terms WHERE ${OF_NOTE_SQL}`)
  const addTerm = db.prepare(Sql`INSERT OR IGNORE INTO note_terms VALUES (?, ?, ?, ?, ?, ?)`)
  const termsOfNote = db.prepare(
    Sql`SELECT kind, value, label, is_sure FROM note_terms WHERE ${OF_NOTE_SQL}`,
  )
  const notesWithTerm = db.prepare(Sql`SELECT note, label, is_sure FROM note_terms
    WHERE account = ? AND kind = ? AND value = ? ORDER BY note DESC LIMIT ?`)

  function indexNote(rows: AccountRows, id: string): void {
    const { account } = rows
    deleteTerms.run(id, account)
    const note = rows.find(notes, id)
    // Subnotes aren't indexed, because they aren't listed as related notes.
    if (!note || note.deleted_at !== null || note.parent_item_id !== null) return
    for (const { kind, value, label, isSure } of termsOf(note, rows.find(note_sources, id))) {
      addTerm.run(account, kind, value, id, label, Number(isSure))
    }
  }

  return {
    /** Updates the index until the given time, as measured by `performance.now()`. Returns whether it is complete. */
    catchUp(account: AccountId, end: number): boolean {
      const rows = accountRows(db, account)
      return changed.processEach(account, end, (id) => indexNote(rows, id))
    },

    /**
     * The terms that the note shares with other notes. Leaves out terms that more than `maxNotes`
     * notes have.
     */
    shared(account: AccountId, noteId: NoteId, maxNotes: Record<TermKind, number>): SharedTerm[] {
      const terms = termsOfNote.all(noteId, account) as (Omit<Term, 'isSure'> & StoredSureness)[]
      return terms.flatMap(({ kind, value, label, is_sure }) => {
        const found = notesWithTerm.all(account, kind, value, maxNotes[kind] + 1) as NoteWithTerm[]
        if (found.length > maxNotes[kind]) return []
        return found
          .filter((other) => other.note !== noteId && (is_sure || other.is_sure))
          .map((other) => ({ kind, label, otherId: other.note, otherLabel: other.label }))
      })
    },
  }
}

type StoredSureness = { is_sure: number }
type NoteWithTerm = StoredSureness & { note: NoteId; label: string }

// The "+" makes SQLite search by the index on `note`.
const OF_NOTE_SQL = Sql`note = ? AND +account = ?`

const TABLE_SQL = Sql`
  CREATE TABLE IF NOT EXISTS note_terms (
    account TEXT NOT NULL, kind TEXT NOT NULL, value TEXT NOT NULL, note TEXT NOT NULL,
    label TEXT NOT NULL, is_sure INTEGER NOT NULL, PRIMARY KEY (account, kind, value, note)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS note_terms_note ON note_terms (note);
  CREATE TRIGGER IF NOT EXISTS note_terms_of_purged AFTER DELETE ON items BEGIN
    DELETE FROM note_terms WHERE note = OLD.id AND +account = OLD.account;
  END`
