import { isUnderFendleSql } from '@fendles/core/fendles/notesOnFendles'
import { isInNoteSql } from '@fendles/core/files/fileInText'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { jsonObjectSql, makeRead, type Read } from '../makeRead'
import { MAX_NAMING_CHARS, type NamedNote, namingValues } from '../notes/noteColumns'
import { type PackedRows, packedJsonRead } from '../packedRead'
import type { NoteFile } from './noteFiles'

export type ListedFile = Pick<
  NoteFile,
  'id' | 'noteId' | 'kind' | 'mime' | 'name' | 'byteSize' | 'upload'
> & {
  createdAt: string
  /** The person's own fendles that the file's note is on, in the order it was filed on them. */
  fendleIds: readonly FendleId[]
  /** Only read on request, because reading the text of all notes is slow. */
  note?: NamedNote
}

const VALUES: Record<Exclude<keyof ListedFile, 'note'>, Sql> = {
  id: Sql`file.id`,
  noteId: Sql`file.item_id`,
  kind: Sql`file.kind`,
  mime: Sql`file.mime`,
  name: Sql`file.filename`,
  byteSize: Sql`file.byte_size`,
  upload: Sql`file.upload`,
  createdAt: Sql`file.created_at`,
  fendleIds: Sql`json((SELECT json_group_array(category_id) FROM (
    SELECT ic.category_id FROM item_categories ic
    JOIN categories c ON c.id = ic.category_id AND c.deleted_at IS NULL
    WHERE ic.item_id = file.item_id AND ic.deleted_at IS NULL
    ORDER BY ic.created_at, ic.category_id)))`,
}

const COLUMNS_SQL = Sql`id, item_id, kind, mime, filename, byte_size, created_at, display_inline`

/** Uploaded files and those still to be uploaded. A file in both tables is only listed once. */
const FILES_SQL = Sql`(SELECT ${COLUMNS_SQL}, NULL AS upload FROM attachments WHERE deleted_at IS NULL
  UNION ALL SELECT ${COLUMNS_SQL}, state FROM files_to_send
    WHERE belongs_to = 'attachment' AND id NOT IN (SELECT id FROM attachments))`

/** A condition on `file` and its note `i`. */
const LISTED_SQL = Sql`i.deleted_at IS NULL AND ${isInNoteSql(Sql`file.id`, Sql`file.item_id`)}`

export function listedFilesRead({
  withNotes,
  limit = -1,
}: {
  withNotes: boolean
  limit?: number
}): Read<PackedRows<ListedFile>> {
  const note = { note: jsonObjectSql(namingValues(Sql`i`, MAX_NAMING_CHARS)) }
  return packedJsonRead(
    Sql`SELECT ${jsonObjectSql({ ...VALUES, ...(withNotes && note) })} AS json_row
    FROM (SELECT file.* FROM ${FILES_SQL} AS file JOIN items i ON i.id = file.item_id
      WHERE ${LISTED_SQL} ORDER BY file.created_at DESC, file.id LIMIT ?) AS file
    CROSS JOIN items i ON i.id = file.item_id`,
    [limit],
  )
}

export function fileCountRead(
  fendleId: FendleId | null = null,
): Read<{ count: number; lastActivityAt: string | null }> {
  return makeRead(
    Sql`SELECT count(*) AS count, max(file.created_at) AS lastActivityAt
    FROM ${FILES_SQL} AS file JOIN items i ON i.id = file.item_id
    WHERE ${LISTED_SQL} ${fendleId === null ? Sql`` : Sql`AND ${isUnderFendleSql(Sql`i`)}`}`,
    fendleId === null ? [] : [fendleId],
  )
}
