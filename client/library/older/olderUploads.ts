import { sixDigitTime } from '@fendles/core/dates/rowTime'
import { hasFile } from '@fendles/core/files/fileLinks'
import { attachmentMime, attachmentPath, idInPath, soundPath } from '@fendles/core/files/filePaths'
import { idFrom, idSchema, type NoteId, noteIdSchema } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { attachmentKindSchema } from '@fendles/core/wire/attachments'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'
import { hasTable } from '../../database/hasTable'
import type { SqlRow } from '../../database/port'
import type { LibraryFiles } from '../../files/libraryFiles'
import { addFile } from '../../writes/files/addFile'
import { addSound } from '../../writes/files/addSound'
import { beginRecording } from '../../writes/recordings/recordingDrafts'
import type { WriteContext } from '../../writes/runWrite'
import { olderRowsBy } from '../stored/olderRows'
import { readOlderDrafts } from './olderDrafts'
import { forEachPage, type OlderFile, type OlderLibrary } from './olderLibrary'
import { isRowOf, type Owner } from './olderOwner'

/** Some builds stored uploads in `sync_state`, including the content of the file. Their keys have this prefix. */
export const UPLOAD_PREFIX = 'pending-upload:'

type OlderUpload = {
  id: string
  isSound: boolean
  /** What the older library stores about the file, such as `item_id` and `filename`. */
  details: SqlRow
  /** The path of the file on this device, if it has one. */
  path: string | null
  bytes: Bytes | null
}

/** Where the older library stores a file's content as base64: an SQL expression, the table, and the row's rowid. */
type Bytes = { sql: Sql; table: string; rowid: SqlRow[string] | undefined }

const TABLES = [
  { table: 'pending_attachments', isSound: false, stateColumn: 'upload_status', sent: 'linked' },
  { table: 'pending_audio', isSound: true, stateColumn: 'upload_status', sent: 'linked' },
  { table: 'recording_files', isSound: true, stateColumn: 'state', sent: 'uploaded' },
]

/** The paths of all files in the older library, even those that have already been sent. */
export async function findOlderPaths(file: OlderFile): Promise<string[]> {
  const paths: string[] = []
  for (const { table } of TABLES) {
    await forEachPage(file, { table }, (rows) => {
      paths.push(...rows.flatMap((row) => pathIn(row) ?? []))
    })
  }
  const drafts = await findInDrafts(file)
  return [...paths, ...drafts.flatMap(({ path }) => path ?? [])]
}

/** Accepts only paths in these two folders, so that a damaged row can't copy or delete any other file. */
function pathIn(row: SqlRow): string | null {
  const path = String(row.file_path ?? row.path)
  return /^(?:attachments|recordings)\/\w[\w.-]*$/.test(path) ? path : null
}

export async function findOlderUploads(file: OlderFile, owner: Owner): Promise<OlderUpload[]> {
  const uploads: OlderUpload[] = []
  for (const { table, isSound, stateColumn, sent } of TABLES) {
    await forEachPage(file, { table }, (rows) => {
      for (const row of rows) {
        const isWaiting = (row[stateColumn] ?? sent) !== sent && isRowOf(owner, row)
        const bytes = row.base64 ? { sql: Sql`base64`, table, rowid: row.__rowid } : null
        if (isWaiting) uploads.push(uploadOf(row, { isSound, bytes }))
      }
    })
  }
  uploads.push(...(await findInSyncState(file)), ...(await findInDrafts(file)))
  const deleted = await findDeletedRecordings(file, uploads)
  return uploads.filter(({ id }) => !deleted.includes(id))
}

function uploadOf(row: SqlRow, { isSound, bytes }: Pick<OlderUpload, 'isSound' | 'bytes'>) {
  const path = pathIn(row)
  const id = String(row.id ?? idInPath(path ?? ''))
  return { id, isSound, details: { ...row, id }, path, bytes }
}

/** Deleted recordings may still have waiting uploads, which mustn't be sent. */
async function findDeletedRecordings(file: OlderFile, uploads: OlderUpload[]) {
  const values = uploads.filter(({ isSound }) => isSound).map(({ id }) => id)
  const rows = await olderRowsBy(file, { table: recordings, column: 'id', values })
  return rows.filter((row) => (row.deleted_at ?? null) !== null).map(({ id }) => String(id))
}

async function findInSyncState(file: OlderFile): Promise<OlderUpload[]> {
  if (!(await hasTable(file, 'sync_state'))) return []
  const stored = await file.getAll<{ rowid: number; details: string }>(
    Sql`SELECT rowid, json_remove(value, '$.bytes') AS details FROM sync_state
    WHERE key GLOB ${quoteText(`${UPLOAD_PREFIX}*`)} AND json_valid(value)`,
  )
  return stored.flatMap(({ rowid, details: text }) => {
    const details = Object(parsedJson(text))
    const { id, noteId: item_id, name: filename, recordedAt: recorded_at, kind } = details
    if (typeof id !== 'string' || typeof item_id !== 'string') return []
    const bytes = { sql: Sql`value ->> '$.bytes'`, table: 'sync_state', rowid }
    const renamed = { ...details, item_id, filename, recorded_at }
    return uploadOf(renamed, { isSound: kind === 'audio', bytes })
  })
}

async function findInDrafts(file: OlderFile): Promise<OlderUpload[]> {
  const drafts = await readOlderDrafts(file)
  return drafts.flatMap(({ rowid, files }) =>
    files.map(({ isSound, details, data }) => {
      const bytes = data
        ? { sql: Sql`value ->> ${quoteText(data)}`, table: 'sync_state', rowid }
        : null
      return uploadOf(details, { isSound, bytes })
    }),
  )
}

const detailsSchema = z.object({
  id: idSchema,
  item_id: noteIdSchema.nullish(),
  kind: attachmentKindSchema.nullish().catch(null),
  mime: z.string().nullish().catch(null),
  filename: z.string().nullish().catch(null),
  width: z.int().nullish().catch(null),
  height: z.int().nullish().catch(null),
  duration_sec: z.number().nullish().catch(null),
  recorded_at: timestampSchema.nullish().catch(null),
  created_at: timestampSchema.nullish().catch(null),
})

export type CopiedFile = z.infer<typeof detailsSchema> & { isSound: boolean; byteSize: number }

type Context = { file: OlderFile; older: OlderLibrary; files: LibraryFiles }

/** Null if the file can't be copied. */
export async function copyUpload(
  upload: OlderUpload,
  context: Context,
): Promise<CopiedFile | null> {
  const { isSound } = upload
  const details = detailsSchema.safeParse(upload.details).data
  // A picture or document can't be saved without its note. A recording without one gets a new note.
  if (!details || !(isSound || details.item_id)) return null
  const mime = attachmentMime(details.mime, details.filename ?? upload.path)
  const path = isSound ? soundPath(details.id) : attachmentPath({ id: details.id, mime })
  try {
    await copyBytes(upload, path, context)
    const byteSize = await context.files.size(path)
    return byteSize ? { ...details, mime, isSound, byteSize } : null
  } catch {
    return null
  }
}

/** A multiple of 4: four base64 characters make three bytes, so each piece can be decoded on its own. */
const PIECE_LENGTH = 2 ** 20

async function copyBytes(
  { bytes, path: olderPath }: OlderUpload,
  path: string,
  { file, older, files }: Context,
): Promise<void> {
  if (!bytes) {
    const address = olderPath && older.addressOf(olderPath)
    if (!address) throw new Error('This file is no longer on this phone.')
    await files.copyIn(path, address)
    return
  }
  const sql = Sql`SELECT substr(${bytes.sql}, ?, ${PIECE_LENGTH}) AS piece FROM ${quoteIdent(bytes.table)} WHERE rowid = ?`
  let written = 0
  for (let start = 1; ; start += PIECE_LENGTH) {
    const piece = (await file.get<{ piece: string | null }>(sql, [start, bytes.rowid ?? null]))
      ?.piece
    if (!piece) return
    const part = bytesOfBase64(piece)
    await files.write(path, part, written === 0 ? undefined : written)
    written += part.length
  }
}

export async function saveUpload(ctx: WriteContext, file: CopiedFile): Promise<void> {
  const existingSql = Sql`SELECT 1 FROM files_to_send WHERE id = ?1
    UNION SELECT 1 FROM attachments WHERE id = ?1`
  if (await ctx.tx.get(existingSql, [file.id])) return
  if (file.isSound) await saveSound(ctx, file)
  else await saveFile(ctx, file)
}

async function saveFile(ctx: WriteContext, file: CopiedFile): Promise<void> {
  const { id, item_id, filename, duration_sec: durationSec, created_at, ...facts } = file
  const mime = attachmentMime(file.mime)
  const noteId = item_id ?? idFrom<NoteId>(id)
  const sql = Sql`SELECT content FROM items WHERE id = ?`
  const note = await ctx.tx.get<{ content: string }>(sql, [noteId])
  // Keeps the original time. A file newer than the note's deletion would restore the note.
  const originalContext = { ...ctx, now: created_at ? sixDigitTime(created_at) : ctx.now }
  await addFile(originalContext, {
    ...facts,
    id,
    noteId,
    mime,
    kind: file.kind ?? kindOf(mime),
    name: filename ?? null,
    durationSec,
    inline: hasFile(note?.content ?? '', id),
  })
}

function kindOf(mime: string) {
  const kinds = mime.split('/').map((part) => attachmentKindSchema.safeParse(part).data)
  return kinds.find((kind) => kind !== undefined) ?? 'file'
}

async function saveSound(ctx: WriteContext, file: CopiedFile): Promise<void> {
  const { id: recordingId, item_id, byteSize } = file
  const recording = await ctx.tx.get<{ noteId: NoteId }>(
    Sql`SELECT item_id AS noteId FROM recordings WHERE id = ?`,
    [recordingId],
  )
  if (recording) return addSound(ctx, { ...recording, recordingId, byteSize })
  // This recording was never saved. Treat it like one that a crash interrupted.
  const draft = {
    noteId: item_id ?? idFrom<NoteId>(recordingId),
    recordedAt: file.recorded_at ?? file.created_at ?? ctx.now,
  }
  await beginRecording(ctx, { recordingId, ...draft })
}
