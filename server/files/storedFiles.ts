import type { DatabaseSync } from 'node:sqlite'
import type { CreateAttachmentUploadRequest } from '@fendles/core/wire/uploads'
import type { Received } from './receiveBytes'

/** A file that a phone announced, with what arrived of it. Its id is unique within its account. */
export type StoredFile = {
  id: string
  /** The note, or the note of the recording. */
  noteId: string
  belongsTo: 'attachment' | 'recording'
  announced: CreateAttachmentUploadRequest | null
  mime: string
  createdAt: string
  /** Its place among the files of the note, which it keeps. */
  ordinal: number
  /** What was measured of the stored bytes; null until they have arrived. */
  received: Received | null
  /** The bytes that came weren't those announced, and were thrown away. */
  mismatched: boolean
}

export type StoredFiles = ReturnType<typeof createStoredFiles>

type Row = {
  id: string
  item_id: string
  belongs_to: StoredFile['belongsTo']
  announced: string | null
  mime: string
  created_at: string
  ordinal: number
  sha256: string | null
  byte_size: number | null
  mismatched: number
}

export function createStoredFiles(db: DatabaseSync) {
  db.exec(`CREATE TABLE IF NOT EXISTS stored_files (
    account TEXT NOT NULL, id TEXT NOT NULL, item_id TEXT NOT NULL, belongs_to TEXT NOT NULL,
    announced TEXT, mime TEXT NOT NULL, created_at TEXT NOT NULL, sha256 TEXT, byte_size INTEGER,
    mismatched INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (account, id)
  ) STRICT`)
  db.exec(`CREATE INDEX IF NOT EXISTS stored_files_by_item ON stored_files (account, item_id)`)
  const select = `SELECT *, (SELECT count(*) FROM stored_files AS earlier
      WHERE earlier.account = file.account AND earlier.item_id = file.item_id
        AND earlier.belongs_to = file.belongs_to
        AND (earlier.created_at, earlier.id) < (file.created_at, file.id)) AS ordinal
    FROM stored_files AS file`
  const find = db.prepare(`${select} WHERE account = ? AND id = ?`)
  const ofNote = db.prepare(`${select}
    WHERE account = ? AND item_id = ? AND belongs_to = 'attachment' ORDER BY created_at, id`)
  const page = db.prepare(`${select}
    WHERE account = ? AND belongs_to = 'attachment' AND sha256 IS NOT NULL AND id > ?
      AND EXISTS (SELECT 1 FROM items AS note WHERE note.account = file.account
        AND note.id = file.item_id AND note.deleted_at IS NULL)
    ORDER BY id LIMIT ?`)
  const announce = db.prepare(`
    INSERT INTO stored_files (account, id, item_id, belongs_to, announced, mime, created_at)
    VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET
      announced = excluded.announced, mime = excluded.mime, mismatched = 0`)
  const receive = db.prepare(`UPDATE stored_files SET sha256 = ?, byte_size = ?, mismatched = 0
    WHERE account = ? AND id = ?`)
  const mismatch = db.prepare(`UPDATE stored_files SET mismatched = 1
    WHERE account = ? AND id = ? AND sha256 IS NULL`)

  return {
    find(account: string, id: string): StoredFile | undefined {
      const row = find.get(account, id) as Row | undefined
      return row && fileOf(row)
    },
    ofNote: (account: string, noteId: string): StoredFile[] =>
      (ofNote.all(account, noteId) as Row[]).map(fileOf),
    /** Some of the files that the person's notes have, by their ids. */
    page: (account: string, after: string, limit: number): StoredFile[] =>
      (page.all(account, after, limit) as Row[]).map(fileOf),
    announce(
      account: string,
      file: Pick<StoredFile, 'id' | 'noteId' | 'belongsTo' | 'announced' | 'mime'>,
    ): StoredFile {
      const { id, noteId, belongsTo, announced, mime } = file
      const details = announced && JSON.stringify(announced)
      announce.run(account, id, noteId, belongsTo, details, mime, new Date().toISOString())
      return fileOf(find.get(account, id) as Row)
    },
    /** Says whether the file is still wanted. */
    received(account: string, id: string, { sha256, byteSize }: Received): boolean {
      return receive.run(sha256, byteSize, account, id).changes > 0
    },
    mismatched(account: string, id: string): void {
      mismatch.run(account, id)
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
    ordinal: row.ordinal,
    received:
      row.sha256 === null || row.byte_size === null
        ? null
        : { sha256: row.sha256, byteSize: row.byte_size },
    mismatched: row.mismatched === 1,
  }
}
