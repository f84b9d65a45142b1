import {
  attachmentPath,
  idInPath,
  isArchivePath,
  pagePicturePaths,
  pageWordsPath,
  soundPath,
} from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../database/port'
import { type WaitingFile, waitingFilePath } from '../reads/waitingFiles'
import { UNFINISHED_WORK_SQL } from '../schema/unfinishedWork'
import type { LibraryFiles } from './libraryFiles'
import { isMadeHere } from './madeFiles'

/** An archive is the whole library in the clear. */
export const ARCHIVE_KEPT_MS = 24 * 60 * 60 * 1000

/** What the server has is kept here to open at once and offline, as far as there is room. */
const KEPT_MAX_BYTES = 1024 ** 3

type Named = { id: string; mime: string }

/**
 * Removes files that the library doesn't name, and the longest kept of those that the server has when
 * they take too much room. Only for a library that is wholly downloaded.
 */
export async function sweepFiles(
  db: LibraryReader,
  files: Pick<LibraryFiles, 'list' | 'remove'>,
): Promise<void> {
  // First, because a file is there before the library names it.
  const found = await files.list()
  // In the order in which a file goes from one to the next, or it could slip through between two reads.
  const drafts = await db.getAll<{ text: string }>(
    Sql`SELECT name || value AS text FROM client_state WHERE ${UNFINISHED_WORK_SQL}`,
  )
  const waiting = await db.getAll<Pick<WaitingFile, 'id' | 'mime' | 'belongs_to'>>(
    Sql`SELECT id, mime, belongs_to FROM files_to_send`,
  )
  const stored = await db.getAll<Named>(
    Sql`SELECT id, mime FROM attachments WHERE deleted_at IS NULL`,
  )
  const sounds = await db.getAll<{ id: string }>(
    Sql`SELECT id FROM recordings WHERE deleted_at IS NULL`,
  )
  const shared = await db.getAll<{ path: string }>(Sql`SELECT id AS path FROM kept_originals`)
  const pages = await db.getAll<{ id: NoteId }>(
    Sql`SELECT id FROM items WHERE deleted_at IS NULL AND source_url IS NOT NULL`,
  )
  const pictures = await db.getAll<{ text: string }>(PICTURES_SQL)
  const needed = new Set([
    ...waiting.map(waitingFilePath),
    ...sounds.map(({ id }) => soundPath(id)),
  ])
  const kept = new Set([
    ...stored.map(attachmentPath),
    ...shared.map(({ path }) => path),
    ...pages.map(({ id }) => pageWordsPath(id)),
    ...pictures.flatMap(({ text }) => pagePicturePaths(text)),
  ])

  let room = KEPT_MAX_BYTES
  const oldestArchive = Date.now() - ARCHIVE_KEPT_MS
  for (const { path, byteSize, changedAt } of found.toSorted((a, b) => b.changedAt - a.changedAt)) {
    const isNeeded = isArchivePath(path)
      ? changedAt > oldestArchive
      : needed.has(path) || isMadeHere(path) || isInDraft(path, drafts)
    if (isNeeded) continue
    if (kept.has(path) && byteSize <= room) room -= byteSize
    else await files.remove(path)
  }
}

/** What names pictures that the server keeps of pages. */
const PICTURES_SQL = Sql`SELECT attributes AS text FROM entities
    WHERE deleted_at IS NULL AND instr(attributes, '/files/pictures/')
  UNION ALL SELECT media FROM note_sources WHERE deleted_at IS NULL AND media IS NOT NULL
  UNION ALL SELECT match FROM named_things WHERE deleted_at IS NULL AND match IS NOT NULL
  UNION ALL SELECT picture FROM note_related WHERE deleted_at IS NULL AND picture IS NOT NULL`

function isInDraft(path: string, drafts: readonly { text: string }[]): boolean {
  return drafts.some(({ text }) => text.includes(idInPath(path)))
}
