import { sharedFilePath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { VIDEO_UPLOAD_MAX_BYTES } from '@fendles/core/limits/limits'
import { shared_note_access, shared_note_details } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { type OriginalKind, preparedOriginalSchema } from '@fendles/core/wire/sharedNoteDetails'
import { createCompleteness } from '../database/completeness'
import type { LibraryReader } from '../database/port'
import { readOnce } from '../reads/makeRead'
import { type SharedFile, sharedFilesOf, sharedFilesRead } from '../reads/sharing/sharedFiles'
import { kept_originals } from '../schema/deviceTables'
import type { LibrarySession, LibraryWorker } from '../sync/libraryWorker'
import { createPacedWork } from '../sync/pacedWork'
import { withTimeLimit } from '../sync/withTimeLimit'
import { runWrite } from '../writes/runWrite'
import type { FileProgress } from './fileProgress'
import type { LibraryFiles } from './libraryFiles'
import { OriginalUnavailableError } from './originalUnavailableError'
import { withStallLimit } from './withStallLimit'

/** A file from someone else's note. */
export type OriginalId = { noteId: NoteId; kind: OriginalKind; id: string }

type OriginalDownloader = LibraryWorker & {
  /** Returns the file's path in the account's folder, after downloading it if necessary. */
  keep(original: OriginalId): Promise<string>
}

type DownloaderOptions = LibrarySession & {
  files: LibraryFiles
  downloads: Pick<FileProgress, 'set'>
}

const TABLES = [shared_note_access.name, shared_note_details.name]
const PACE = { restMs: 250, retryFirstMs: 1000, retryMaxMs: 60_000 }
const REQUEST_TIMEOUT_MS = 30_000
const ACCESS_ENDED = 'Access to this original ended.'

/**
 * Downloads files from other people's notes and keeps them for offline use. Deletes a file when the person loses access
 * to it.
 */
export function createOriginalDownloader(session: DownloaderOptions): OriginalDownloader {
  const { db, files, api, signal, downloads, onError } = session
  const completeness = createCompleteness(db)
  const running = new Map<string, Promise<string>>()
  const tidying = createPacedWork(removeInaccessibleFiles, PACE)
  const stops: (() => void)[] = []

  async function downloadOriginal({ noteId, kind, id }: OriginalId): Promise<string> {
    const file = await findFile(db, { noteId, kind, id })
    if (!file?.byteVersion) {
      throw new OriginalUnavailableError('This original is unavailable for the shared note.')
    }
    const { byteVersion, mime } = file
    const path = sharedFilePath({ id, byteVersion, mime })
    const isKept = await db.get(Sql`SELECT 1 FROM kept_originals WHERE id = ?`, [path])
    if (isKept && (await files.size(path)) !== null) return path

    const { original } = await prepare({ noteId, kind, id })
    if (original.byteVersion !== byteVersion) {
      const message =
        'The updated original has not reached this device yet. Try again after syncing.'
      throw new OriginalUnavailableError(message)
    }
    if (original.byteSize > VIDEO_UPLOAD_MAX_BYTES) {
      throw new OriginalUnavailableError('This original is too large to keep on this device.')
    }
    const headers = { ...(await api.getHeaders()), 'if-match': `"${byteVersion}"` }
    const onProgress = (bytes: number) => downloads.set(id, bytes / original.byteSize)
    const byteSize = await withStallLimit({ signal, onProgress }, (transfer) =>
      files.copyIn(path, api.baseUrl + original.contentUrl, { headers, ...transfer }),
    ).catch((error) => {
      throw new OriginalUnavailableError('The original could not be downloaded. Try again.', {
        cause: error,
      })
    })
    const isSaved =
      byteSize === original.byteSize && (await remember(path, { ...file, byteVersion }))
    if (isSaved) return path
    await files.remove(path)
    const isShared = await findFile(db, { noteId, kind, id })
    throw new OriginalUnavailableError(
      isShared ? 'The original size changed. Try again.' : ACCESS_ENDED,
    )
  }

  async function prepare({ noteId, kind, id }: OriginalId) {
    return withTimeLimit({ ms: REQUEST_TIMEOUT_MS, signal }, async (stopping) => {
      const headers = await api.getHeaders()
      const address = api.baseUrl + paths.note.prepareMedia(noteId, kind, id)
      const answer = await (api.fetch ?? fetch)(address, {
        method: 'POST',
        headers,
        signal: stopping,
      })
      if (answer.ok) return preparedOriginalSchema.parse(await answer.json())
      throw new OriginalUnavailableError(
        `The server could not prepare this original (${answer.status}). Try again.`,
      )
    })
  }

  /** Returns false if the person lost access or the file was replaced during the download. */
  function remember(
    path: string,
    { id, noteId, kind, byteVersion }: SharedFile & { byteVersion: string },
  ): Promise<boolean> {
    return runWrite(
      db,
      async (ctx) => {
        const current = await findFile(ctx.tx, { noteId, kind, id })
        if (current?.byteVersion !== byteVersion) return false
        const record = { id: path, note_id: noteId, byte_version: byteVersion }
        await ctx.upsert(kept_originals, { ...record, grant_ids: current.grantIds })
        return true
      },
      [],
    )
  }

  /** Deletes each file before its row, so that no file is left behind. */
  async function removeInaccessibleFiles(): Promise<void> {
    if (!completeness.isComplete(TABLES)) return
    try {
      for (const { path } of await db.getAll<{ path: string }>(ENDED_SQL)) {
        await files.remove(path)
        await runWrite(db, (ctx) => ctx.remove(kept_originals, path), [])
      }
    } catch (error) {
      if (!signal.aborted) onError('removing files of shared notes', error)
      throw error
    }
  }

  return {
    keep(original) {
      const ongoing = running.get(original.id)
      if (ongoing) return ongoing
      const download = downloadOriginal(original).finally(() => {
        running.delete(original.id)
        downloads.set(original.id, null)
      })
      running.set(original.id, download)
      return download
    },

    start() {
      stops.push(db.onChange(TABLES, tidying.ask), completeness.subscribe(tidying.ask))
      tidying.ask()
    },

    async stop() {
      for (const stop of stops.splice(0)) stop()
      await Promise.allSettled(running.values())
      await tidying.stop()
    },
  }
}

async function findFile(db: LibraryReader, { noteId, kind, id }: OriginalId) {
  const files = sharedFilesOf(await readOnce(db, sharedFilesRead(noteId)))
  return files.find((file) => file.id === id && file.kind === kind)
}

/** Files to remove: every share that gave access has ended, or the note no longer has this version of the file. */
const ENDED_SQL = Sql`SELECT k.id AS path FROM kept_originals k WHERE NOT EXISTS (
  SELECT 1 FROM shared_note_access a JOIN shared_note_details d ON d.id = a.id
  WHERE a.id = k.note_id AND instr(d.details, k.byte_version)
    AND EXISTS (SELECT 1 FROM json_each(a.grant_ids) grant_now
      JOIN json_each(k.grant_ids) grant_then ON grant_then.value = grant_now.value))`
