import { hasFileSql } from '@fendles/core/files/fileLinks'
import { attachmentPath, soundPath } from '@fendles/core/files/filePaths'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { files_to_send } from '../../schema/deviceTables'
import { isRefusedNoteSql } from '../../schema/refusedNote'
import { QUEUED_OPS_SQL } from '../../schema/uploadQueue'
import { HAS_WAITING_FENDLE_MOVES_SQL } from '../../schema/waitingFendleMoves'
import { makeRead, type Read } from '../makeRead'

export type WaitingFile = StoredRow<typeof files_to_send>

/** The file's path in the account's folder. */
export function waitingFilePath(file: Pick<WaitingFile, 'id' | 'mime' | 'belongs_to'>): string {
  return file.belongs_to === 'recording' ? soundPath(file.id) : attachmentPath(file)
}

/** A file that `waits_for_reference` hasn't been added to the text yet, so nobody can have removed it. */
export const isRemovedFromTextSql = (file: Sql) => Sql`(${file}.display_inline = 1
  AND ${file}.waits_for_reference = 0 AND EXISTS (SELECT 1 FROM items WHERE id = ${file}.item_id
    AND NOT ${hasFileSql(Sql`content`, Sql`${file}.id`)}))`

/** A deleted file isn't uploaded unless the person restores it. */
export const isDeletedFileSql = (file: Sql) => Sql`(${isRemovedFromTextSql(file)}
  OR ${file}.belongs_to = 'recording' AND EXISTS (
    SELECT 1 FROM recordings WHERE id = ${file}.id AND deleted_at IS NOT NULL))`

/** True if the server refused to create the file's note or recording, so it can't take the file. */
export const isBlockedFileSql = (file: Sql) => Sql`(${isRefusedNoteSql(Sql`${file}.item_id`)}
  OR ${file}.belongs_to = 'recording' AND EXISTS (SELECT 1 FROM refused_writes
    WHERE entity = 'recording' AND entity_id = ${file}.id AND op = 'upsert'))`

/**
 * Selects the ids of all records with unsent operations. The server must know a file's note or recording before it
 * accepts the file.
 */
const UNSENT_IDS_SQL = Sql`SELECT entity_id FROM ${QUEUED_OPS_SQL}`

/** Copies are sent even if they were cut again, because another device may have pasted them somewhere else. */
const IS_UNWANTED_SQL = Sql`(f.copy_of IS NULL AND ${isDeletedFileSql(Sql`f`)})`

export function filesToSendRead(): Read<WaitingFile> {
  return makeRead(Sql`SELECT f.* FROM files_to_send f
    WHERE f.state = 'waiting' AND f.waits_for_reference = 0 AND NOT ${IS_UNWANTED_SQL} AND NOT ${isBlockedFileSql(Sql`f`)}
      AND f.item_id NOT IN (${UNSENT_IDS_SQL}) AND NOT ${HAS_WAITING_FENDLE_MOVES_SQL}
      AND (f.belongs_to = 'attachment' OR f.id NOT IN (${UNSENT_IDS_SQL}))
    ORDER BY f.created_at, f.id`)
}
