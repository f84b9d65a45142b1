import type { DatabaseSync } from 'node:sqlite'
import type { CreateAttachmentUploadRequest } from '@fendles/core/wire/uploads'

/** A file that a phone announced, with what arrived of it. Its id is unique within its account. */
export type StoredFile = {
  id: string
  /** The note, or the note of the recording. */
  itemId: string
  belongsTo: 'attachment' | 'recording'
  announced: CreateAttachmentUploadRequest | null
  mime: string
  createdAt: string
  /** What was measured of the stored bytes; null until they have arrived. */
  received: { sha256: string; byteSize: number } | null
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
  const find = db.prepare('SELECT * FROM stored_files WHERE account = ? AND id = ?')
  const ofItem = db.prepare(`SELECT * FROM stored_files
    WHERE account = ? AND item_id = ? AND belongs_to = 'attachment' ORDER BY created_at, id`)
  const page = db.prepare(`SELECT * FROM stored_files WHERE account = ?
    AND belongs_to = 'attachment' AND sha256 IS NOT NULL AND id > ? ORDER BY id LIMIT ?`)
  const announce = db.prepare(`
    INSERT INTO stored_files (account, id, item_id, belongs_to, announced, mime, created_at)
    VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET
      announced = excluded.announced, mime = excluded.mime, mismatched = 0`)
  const receive = db.prepare(`UPDATE stored_files SET sha256 = ?, byte_size = ?, mismatched = ?
    WHERE account = ? AND id = ?`)

  return {
    find(account: string, id: string): StoredFile | undefined {
      const row = find.get(account, id) as Row | undefined
      return row && fileOf(row)
    },
    ofItem: (account: string, itemId: string): StoredFile[] =>
      (ofItem.all(account, itemId) as Row[]).map(fileOf),
    page: (account: string, after: string, limit: number): StoredFile[] =>
      (page.all(account, after, limit) as Row[]).map(fileOf),
    announce(
      account: string,
      file: Pick<StoredFile, 'id' | 'itemId' | 'belongsTo' | 'announced' | 'mime'>,
    ): void {
      const { id, itemId, belongsTo, announced, mime } = file
      const details = announced && JSON.stringify(announced)
      announce.run(account, id, itemId, belongsTo, details, mime, new Date().toISOString())
    },
    received(
      account: string,
      id: string,
      { sha256, byteSize }: { sha256: string; byteSize: number },
    ) {
      receive.run(sha256, byteSize, 0, account, id)
    },
    mismatched(account: string, id: string): void {
      receive.run(null, null, 1, account, id)
    },
  }
}

function fileOf(row: Row): StoredFile {
  return {
    id: row.id,
    itemId: row.item_id,
    belongsTo: row.belongs_to,
    announced: row.announced === null ? null : JSON.parse(row.announced),
    mime: row.mime,
    createdAt: row.created_at,
    received:
      row.sha256 === null || row.byte_size === null
        ? null
        : { sha256: row.sha256, byteSize: row.byte_size },
    mismatched: row.mismatched === 1,
  }
}
