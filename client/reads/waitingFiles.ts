import { hasFileSql } from '@fendles/core/files/fileLinks'
import { attachmentPath, soundPath } from '@fendles/core/files/filePaths'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { files_to_send } from '../schema/deviceTables'
import { OPS_TABLE } from '../schema/syncStatements'
import { isUnsentNoteSql } from '../schema/unsentNote'
import { HAS_WAITING_FENDLE_MOVES_SQL } from '../schema/waitingFendleMoves'
import { makeRead, type Read } from './makeRead'

export type WaitingFile = StoredRow<typeof files_to_send>

/** Where it lies among the account's files. */
export function waitingFilePath(file: Pick<WaitingFile, 'id' | 'mime' | 'belongs_to'>): string {
  return file.belongs_to === 'recording' ? soundPath(file.id) : attachmentPath(file)
}

/** It was put among the words, which no longer have it. */
export const isOutOfTextSql = (file: Sql) => Sql`(${file}.display_inline = 1
  AND ${file}.waits_for_reference = 0 AND EXISTS (SELECT 1 FROM items WHERE id = ${file}.item_id
    AND NOT ${hasFileSql(Sql`content`, Sql`${file}.id`)}))`

/** The person deleted it, or its recording. It goes to nobody, unless they bring it back. */
export const isDeletedFileSql = (file: Sql) => Sql`(${isOutOfTextSql(file)}
  OR ${file}.belongs_to = 'recording' AND EXISTS (
    SELECT 1 FROM recordings WHERE id = ${file}.id AND deleted_at IS NOT NULL))`

/** The server refused the note or recording that the file belongs to, so it has no place there. */
export const isHeldFileSql = (file: Sql) => Sql`(${isUnsentNoteSql(Sql`${file}.item_id`)}
  OR ${file}.belongs_to = 'recording' AND EXISTS (SELECT 1 FROM refused_writes
    WHERE entity = 'recording' AND entity_id = ${file}.id AND op = 'upsert'))`

/** What the server is still to hear of. It may be a new note or recording, without which no file goes. */
const UNHEARD_SQL = Sql`SELECT json_extract(data, '$.data.entity_id') FROM ps_crud
    WHERE json_extract(data, '$.type') = ${quoteText(OPS_TABLE)}
  UNION ALL SELECT entity_id FROM bulk_ops`

/** The files that can go now, the first one first. */
export function filesToSendRead(): Read<WaitingFile> {
  return makeRead(Sql`SELECT f.* FROM files_to_send f
    WHERE f.state = 'waiting' AND f.waits_for_reference = 0 AND NOT ${isDeletedFileSql(Sql`f`)} AND NOT ${isHeldFileSql(Sql`f`)}
      AND f.item_id NOT IN (${UNHEARD_SQL}) AND NOT ${HAS_WAITING_FENDLE_MOVES_SQL}
      AND (f.belongs_to = 'attachment' OR f.id NOT IN (${UNHEARD_SQL}))
    ORDER BY f.created_at, f.id`)
}
