import { isInTextSql } from '@fendles/core/files/fileInText'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { NoteAttachment } from '@fendles/core/wire/attachments'
import { makeRead, type Read } from '../makeRead'

export type NoteFile = {
  id: string
  noteId: NoteId
  kind: NoteAttachment['kind']
  mime: string
  name: string | null
  byteSize: number | null
  width: number | null
  height: number | null
  durationSec: number | null
  /** 1 if the file was added inside the text. */
  inline: number
  /** 1 if the saved text contains the file. */
  isInText: number
  /** Null once the server has the file. */
  upload: 'waiting' | 'failed' | null
  /** Why the upload failed, as shown to the person. */
  problem: string | null
  /** 1 for a file from someone else's note. */
  isTheirs: number
  /** The id of the file that was copied, for a pasted file that the server doesn't have yet. */
  copyOf?: string | null
}

const COLUMNS_SQL = Sql`id, item_id AS noteId, kind, mime, filename AS name, byte_size AS byteSize,
  width, height, duration_sec AS durationSec, display_inline AS inline, created_at`

/**
 * Files in other people's notes, if the row with the person's access is at least as new (`access_revision`). Like the
 * person's own files from another device, they only appear once the server has them (`byteVersion`).
 */
const theirsSql = (more = Sql``) => Sql`SELECT theirs.value ->> 'id', d.id, CASE
      WHEN theirs.value ->> 'mime' LIKE 'image/%' THEN 'image'
      WHEN theirs.value ->> 'mime' LIKE 'video/%' THEN 'video'
      WHEN theirs.value ->> 'mime' = 'application/pdf' THEN 'pdf' ELSE 'file' END,
    theirs.value ->> 'mime', theirs.value ->> 'filename', theirs.value ->> 'byteSize',
    theirs.value ->> 'width', theirs.value ->> 'height', (theirs.value ->> 'durationMs') / 1000,
    ifnull(theirs.value ->> 'inline', 0), d.updated_at${more}
  FROM shared_note_details d JOIN shared_note_access a
      ON a.id = d.id AND a.access_revision >= d.access_revision
    JOIN json_each(d.details, '$.attachments') theirs ON theirs.value ->> 'byteVersion' IS NOT NULL`

export function fileRead(
  id: string,
): Read<Omit<NoteFile, 'isInText' | 'upload' | 'problem' | 'isTheirs' | 'copyOf'>> {
  return makeRead(
    Sql`SELECT ${COLUMNS_SQL} FROM attachments WHERE id = ?1 AND deleted_at IS NULL
    UNION SELECT ${COLUMNS_SQL} FROM files_to_send WHERE id = ?1
    UNION ALL ${theirsSql()} WHERE theirs.value ->> 'id' = ?1`,
    [id],
  )
}

export function noteFilesRead(noteId: NoteId): Read<NoteFile> {
  return makeRead(
    Sql`SELECT *, ${isInTextSql(Sql`file.id`, Sql`?1`)}
      OR ${isInTextSql(Sql`file.id`, Sql`?1`, Sql`shared_note_copies`)} AS isInText FROM (
      SELECT ${COLUMNS_SQL}, NULL AS upload, NULL AS problem, 0 AS isTheirs, NULL AS copyOf FROM attachments
        WHERE item_id = ?1 AND deleted_at IS NULL
      UNION ALL SELECT ${COLUMNS_SQL}, state, last_error, 0, copy_of FROM files_to_send
        WHERE item_id = ?1 AND belongs_to = 'attachment' AND id NOT IN (SELECT id FROM attachments)
      UNION ALL ${theirsSql(Sql`, NULL, NULL, 1, NULL`)} WHERE d.id = ?1
    ) AS file ORDER BY created_at, id`,
    [noteId],
  )
}

/** Files that were never part of the text are shown below it. */
export function isOutsideText({ inline, isInText }: NoteFile): boolean {
  return !inline && !isInText
}

/** A file that was deleted from the text no longer belongs to the note. */
export function isInNote({ inline, isInText }: NoteFile): boolean {
  return !inline || isInText === 1
}
