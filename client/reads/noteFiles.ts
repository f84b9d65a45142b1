import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { NoteAttachment } from '@fendles/core/wire/attachments'
import { isInTextSql } from './fileInText'
import { makeRead, type Read } from './makeRead'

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
  /** 1 where it was put among the note's words. */
  inline: number
  /** 1 where the saved words have it. */
  isInText: number
  /** Null once the server has it. */
  upload: 'waiting' | 'failed' | null
  /** Why it isn't there yet, in words for the person. */
  problem: string | null
  /** 1 for a file of another person's note. */
  isTheirs: number
}

const COLUMNS_SQL = Sql`id, item_id AS noteId, kind, mime, filename AS name, byte_size AS byteSize,
  width, height, duration_sec AS durationSec, display_inline AS inline, created_at`

/** The files of another person's note. */
const theirsSql = (more = Sql``) => Sql`SELECT theirs.value ->> 'id', d.id, CASE
      WHEN theirs.value ->> 'mime' LIKE 'image/%' THEN 'image'
      WHEN theirs.value ->> 'mime' LIKE 'video/%' THEN 'video'
      WHEN theirs.value ->> 'mime' = 'application/pdf' THEN 'pdf' ELSE 'file' END,
    theirs.value ->> 'mime', theirs.value ->> 'filename', theirs.value ->> 'byteSize',
    theirs.value ->> 'width', theirs.value ->> 'height', (theirs.value ->> 'durationMs') / 1000,
    ifnull(theirs.value ->> 'inline', 0), d.updated_at${more}
  FROM shared_note_details d JOIN shared_note_access a
      ON a.id = d.id AND a.access_revision >= d.access_revision
    JOIN json_each(d.details, '$.attachments') theirs`

/** A file by itself, whichever note has it. */
export function fileRead(
  id: string,
): Read<Omit<NoteFile, 'isInText' | 'upload' | 'problem' | 'isTheirs'>> {
  return makeRead(
    Sql`SELECT ${COLUMNS_SQL} FROM attachments WHERE id = ?1 AND deleted_at IS NULL
    UNION SELECT ${COLUMNS_SQL} FROM files_to_send WHERE id = ?1
    UNION ALL ${theirsSql()} WHERE theirs.value ->> 'id' = ?1`,
    [id],
  )
}

/** The files of a note in the order in which they were added, wherever they are. */
export function noteFilesRead(noteId: NoteId): Read<NoteFile> {
  return makeRead(
    Sql`SELECT *, ${isInTextSql(Sql`file.id`, Sql`?1`)}
      OR ${isInTextSql(Sql`file.id`, Sql`?1`, Sql`shared_note_copies`)} AS isInText FROM (
      SELECT ${COLUMNS_SQL}, NULL AS upload, NULL AS problem, 0 AS isTheirs FROM attachments
        WHERE item_id = ?1 AND deleted_at IS NULL
      UNION ALL SELECT ${COLUMNS_SQL}, state, last_error, 0 FROM files_to_send
        WHERE item_id = ?1 AND belongs_to = 'attachment' AND id NOT IN (SELECT id FROM attachments)
      UNION ALL ${theirsSql(Sql`, NULL, NULL, 1`)} WHERE d.id = ?1
    ) AS file ORDER BY created_at, id`,
    [noteId],
  )
}

/** Beside the words stands what was never put among them. */
export function isBesideText({ inline, isInText }: NoteFile): boolean {
  return !inline && !isInText
}

/** Whoever deletes a picture among the words deletes it from the note. */
export function isInNote({ inline, isInText }: NoteFile): boolean {
  return !inline || isInText === 1
}
