import { DAY_MS } from '@fendles/core/dates/zones'
import {
  attachmentPath,
  idInPath,
  isArchivePath,
  pagePicturePaths,
  pageTextPath,
  soundPath,
} from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../database/port'
import { type WaitingFile, waitingFilePath } from '../reads/files/waitingFiles'
import { UNFINISHED_WORK_SQL } from '../schema/unfinishedWork'
import { wasCreatedInThisRun } from './createdFiles'
import type { LibraryFiles } from './libraryFiles'

/** Archives aren't encrypted, so they are deleted after a day. */
export const MAX_ARCHIVE_AGE_MS = DAY_MS

/** The maximum total size of files that are only stored for offline use. Recordings don't count: they always stay. */
const MAX_CACHED_BYTES = 1024 ** 3

type Named = { id: string; mime: string }

/**
 * Removes files that the library doesn't refer to. If the files that are only stored for offline use take up too much
 * space, keeps the newest that fit. Don't call this before the library has downloaded completely. With `keepUnknown`,
 * only removes old archives and files that can be downloaded again.
 */
export async function sweepFiles(
  db: LibraryReader,
  files: Pick<LibraryFiles, 'list' | 'remove'>,
  { keepUnknown = false } = {},
): Promise<void> {
  // List the files before reading the tables. Otherwise, a file that is added in between would look unused.
  const storedFiles = await files.list()
  // Read the tables in the order in which a file moves through them. Otherwise, a file that moves in the meantime could
  // be missed.
  const drafts = await db.getAll<{ text: string }>(
    Sql`SELECT name || value AS text FROM client_state WHERE ${UNFINISHED_WORK_SQL}`,
  )
  const waiting = await db.getAll<Pick<WaitingFile, 'id' | 'mime' | 'belongs_to'>>(
    Sql`SELECT id, mime, belongs_to FROM files_to_send`,
  )
  const attachments = await db.getAll<Named>(
    Sql`SELECT id, mime FROM attachments WHERE deleted_at IS NULL`,
  )
  const sounds = await db.getAll<{ id: string }>(
    Sql`SELECT id FROM recordings WHERE deleted_at IS NULL`,
  )
  const originals = await db.getAll<{ path: string }>(Sql`SELECT id AS path FROM kept_originals`)
  const pages = await db.getAll<{ id: NoteId }>(
    Sql`SELECT id FROM items WHERE deleted_at IS NULL AND source_url IS NOT NULL`,
  )
  const pictures = await db.getAll<{ text: string }>(PICTURES_SQL)
  const needed = new Set([
    ...waiting.map(waitingFilePath),
    ...sounds.map(({ id }) => soundPath(id)),
  ])
  const cached = new Set([
    ...attachments.map(attachmentPath),
    ...originals.map(({ path }) => path),
    ...pages.map(({ id }) => pageTextPath(id)),
    ...pictures.flatMap(({ text }) => pagePicturePaths(text)),
  ])

  let remainingBytes = MAX_CACHED_BYTES
  const oldestArchive = Date.now() - MAX_ARCHIVE_AGE_MS
  for (const { path, byteSize, changedAt } of storedFiles.toSorted(
    (a, b) => b.changedAt - a.changedAt,
  )) {
    const isNeeded = isArchivePath(path)
      ? changedAt > oldestArchive
      : needed.has(path) || wasCreatedInThisRun(path) || isInDraft(path, drafts)
    if (isNeeded) continue
    const isCached = cached.has(path)
    if (isCached && byteSize <= remainingBytes) remainingBytes -= byteSize
    else if (isCached || isArchivePath(path) || !keepUnknown) await files.remove(path)
  }
}

/** Texts that refer to pictures which the server keeps for web pages. */
const PICTURES_SQL = Sql`SELECT attributes AS text FROM entities
    WHERE deleted_at IS NULL AND instr(attributes, '/files/pictures/')
  UNION ALL SELECT media FROM note_sources WHERE deleted_at IS NULL AND media IS NOT NULL
  UNION ALL SELECT match FROM named_things WHERE deleted_at IS NULL AND match IS NOT NULL
  UNION ALL SELECT picture FROM note_related WHERE deleted_at IS NULL AND picture IS NOT NULL`

function isInDraft(path: string, drafts: readonly { text: string }[]): boolean {
  return drafts.some(({ text }) => text.includes(idInPath(path)))
}
