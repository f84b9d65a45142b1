import { hasFileSql } from '@fendles/core/files/fileLinks'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { c } from '@fendles/core/schema/column'
import { defineTable } from '@fendles/core/schema/defineTable'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { SharingRole } from '@fendles/core/wire/sharing'
import type { CreateAttachmentUploadRequest } from '@fendles/core/wire/uploads'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import type { Received } from './receiveBytes'

/**
 * A file that a device has announced, or that was copied when somebody duplicated a note. It
 * may not have been uploaded yet. Its id is unique within the account.
 */
export type StoredFile = {
  id: string
  noteId: NoteId
  belongsTo: 'attachment' | 'recording'
  /** What the device said about the file. Null for recordings. */
  announced: CreateAttachmentUploadRequest | null
  mime: string
  /** When the person added the file. Notes show their files in this order. */
  createdAt: string
  /** Null until the file has arrived. */
  received: Received | null
}

/** The columns that `AccountRows` can access. `createStoredFiles` creates the whole table. */
export const stored_files = defineTable('stored_files', {
  id: c.text().primaryKey(),
  item_id: c.id<NoteId>().notNull(),
})

const NOT_DELETED_SQL = joinSql(
  ['attachments', 'recordings'].map(
    (table) => Sql`NOT EXISTS (SELECT 1 FROM ${quoteIdent(table)} AS record
      WHERE record.account = file.account AND record.id = file.id AND record.deleted_at IS NOT NULL)`,
  ),
  ' AND ',
)

/** True for files that were placed in the note's text but are no longer there. */
export const IS_OUT_OF_TEXT_SQL = Sql`(file.announced ->> 'inline' IS 1 AND NOT EXISTS (
  SELECT 1 FROM items AS note WHERE note.account = file.account AND note.id = file.item_id
    AND ${hasFileSql(Sql`note.content`, Sql`file.id`)}))`

/** Deleting a file from the text deletes it from the note, as on devices (`isInNoteSql`). */
const IS_IN_NOTE_SQL = Sql`${NOT_DELETED_SQL} AND NOT ${IS_OUT_OF_TEXT_SQL}`

/**
 * Which files the role may load. An editor can put a file back that was deleted from the text, so they may still load
 * it. The owner can also restore files that were deleted in another way.
 */
const MAY_LOAD_SQL: Record<SharingRole, Sql> = {
  owner: Sql`TRUE`,
  editor: NOT_DELETED_SQL,
  reader: IS_IN_NOTE_SQL,
}

export type StoredFiles = ReturnType<typeof createStoredFiles>

type Row = {
  id: string
  item_id: NoteId
  belongs_to: StoredFile['belongsTo']
  announced: string | null
  mime: string
  created_at: string
  sha256: string | null
  byte_size: number | null
}

export function createStoredFiles(db: Database) {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS stored_files (
    account TEXT NOT NULL, id TEXT NOT NULL, item_id TEXT NOT NULL, belongs_to TEXT NOT NULL,
    announced TEXT, mime TEXT NOT NULL, created_at TEXT NOT NULL, sha256 TEXT, byte_size INTEGER,
    out_of_text_since TEXT, copy_of TEXT, PRIMARY KEY (account, id)
  ) STRICT`)
  db.exec(Sql`CREATE INDEX IF NOT EXISTS stored_files_by_item ON stored_files (account, item_id)`)
  db.exec(Sql`CREATE INDEX IF NOT EXISTS stored_files_of_all ON stored_files (id)`)
  const select = Sql`SELECT * FROM stored_files AS file`
  const find = db.prepare(Sql`${select} WHERE account = ? AND id = ?`)
  const ofNote = db.prepare(Sql`${select}
    WHERE account = ? AND item_id = ? AND belongs_to = 'attachment' AND ${IS_IN_NOTE_SQL}
    ORDER BY created_at, id`)
  const allOfNote = db.prepare(Sql`${select}
    WHERE account = ? AND item_id = ? ORDER BY created_at, id`)
  const withRecordings = db.prepare(Sql`${select}
    WHERE account = ? AND item_id IN (SELECT value FROM json_each(?)) AND ${IS_IN_NOTE_SQL}
    ORDER BY created_at, id`)
  const page = db.prepare(Sql`${select}
    WHERE account = ? AND belongs_to = 'attachment' AND sha256 IS NOT NULL AND id > ? AND ${IS_IN_NOTE_SQL}
      AND EXISTS (SELECT 1 FROM items AS note WHERE note.account = file.account
        AND note.id = file.item_id AND note.deleted_at IS NULL)
    ORDER BY id LIMIT ?`)
  const announce = db.prepare(Sql`
    INSERT INTO stored_files (account, id, item_id, belongs_to, announced, mime, created_at)
    VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET
      item_id = excluded.item_id, announced = excluded.announced, mime = excluded.mime`)
  const notesWith = db.prepare(Sql`SELECT DISTINCT item_id FROM stored_files
    WHERE id = ? AND sha256 IS NOT NULL`)
  const receive = db.prepare(Sql`UPDATE stored_files SET sha256 = ?, byte_size = ?
    WHERE account = ? AND id = ?`)

  return {
    find(account: AccountId, id: string): StoredFile | undefined {
      const row = find.get(account, id) as Row | undefined
      return row && fileOf(row)
    },
    /** Finds a file that a person with this role in its note may load. */
    findFor(role: SharingRole, account: AccountId, id: string): StoredFile | undefined {
      const sql = Sql`${select} WHERE account = ? AND id = ? AND ${MAY_LOAD_SQL[role]}`
      const row = prepared(db, sql).get(account, id) as Row | undefined
      return row && fileOf(row)
    },
    /** The notes to which uploaded files with this id belong, in all accounts. */
    notesWith: (id: string): NoteId[] =>
      (notesWith.all(id) as Pick<Row, 'item_id'>[]).map(({ item_id }) => item_id),
    ofNote: (account: AccountId, noteId: NoteId): StoredFile[] =>
      (ofNote.all(account, noteId) as Row[]).map(fileOf),
    filesAndRecordingsOf: (account: AccountId, noteIds: readonly NoteId[]): StoredFile[] =>
      (withRecordings.all(account, JSON.stringify(noteIds)) as Row[]).map(fileOf),
    /** Includes the audio of recordings, and deleted files that may be restored. */
    allOfNote: (account: AccountId, noteId: NoteId): StoredFile[] =>
      (allOfNote.all(account, noteId) as Row[]).map(fileOf),
    /** Only uploaded files, without recordings. Ordered by id. */
    page: (account: AccountId, after: string, limit: number): StoredFile[] =>
      (page.all(account, after, limit) as Row[]).map(fileOf),
    announce(account: AccountId, file: Omit<StoredFile, 'received'>): StoredFile {
      const { id, noteId, belongsTo, announced, mime, createdAt } = file
      const details = announced && JSON.stringify(announced)
      announce.run(account, id, noteId, belongsTo, details, mime, createdAt)
      return fileOf(find.get(account, id) as Row)
    },
    /** False if the file's row no longer exists. */
    markReceived(account: AccountId, id: string, { sha256, byteSize }: Received): boolean {
      return receive.run(sha256, byteSize, account, id).changes > 0
    },
  }
}

function fileOf(row: Row): StoredFile {
  return {
    id: row.id,
    noteId: row.item_id,
    belongsTo: row.belongs_to,
    announced: row.announced === null ? null : JSON.parse(row.announced),
    mime: row.mime,
    createdAt: row.created_at,
    received:
      row.sha256 === null || row.byte_size === null
        ? null
        : { sha256: row.sha256, byteSize: row.byte_size },
  }
}
