import { FileRefusedError } from '@fendles/client/files/libraryFiles'
import { withStallLimit } from '@fendles/client/files/withStallLimit'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type ArchiveKind, archivePath } from '@fendles/core/files/filePaths'
import { nameForFile } from '@fendles/core/files/nameForFile'
import { cutText } from '@fendles/core/values/cutText'
import { ApiError } from '../api/ApiError'
import { getAuthHeaders } from '../api/authHeaders'
import { API_URL } from '../config/buildConfig'

type ArchiveRequest = {
  kind: ArchiveKind
  /** The server's address for the archive. */
  address: string
  /** The name shown to the person, without ".zip". */
  name: string
  onProgress?(bytes: number): void
}

type SavedArchive = {
  /** The path in the account's folder. */
  path: string
  filename: string
  bytes: number
}

/** File names can have 255 bytes, and a character can take four. */
const MAX_NAME_LENGTH = 60

/** Downloads in progress, with the controller that cancels each. */
const downloads = new Map<Promise<unknown>, AbortController>()

/** Asks the server for an archive and saves it in the account's folder while it downloads. */
export async function saveArchive(
  client: Pick<LibraryClient, 'files'>,
  request: ArchiveRequest,
): Promise<SavedArchive> {
  const controller = new AbortController()
  const saving = save(client, request, controller.signal)
  downloads.set(saving, controller)
  return saving.finally(() => downloads.delete(saving))
}

/** Cancels all downloads when a library is closed, because they could leave files after its data was deleted. */
export async function endSavingArchives(): Promise<void> {
  for (const controller of downloads.values()) controller.abort()
  await Promise.allSettled(downloads.keys())
}

async function save(
  { files }: Pick<LibraryClient, 'files'>,
  { kind, address, name, onProgress = () => {} }: ArchiveRequest,
  signal: AbortSignal,
): Promise<SavedArchive> {
  const filename = `${cutText(nameForFile(name), MAX_NAME_LENGTH).trim()}.zip`
  const path = archivePath(kind, filename)
  const headers = await getAuthHeaders()
  try {
    const bytes = await withStallLimit({ signal, onProgress }, (transfer) =>
      files.copyIn(path, API_URL + address, { headers, ...transfer }),
    )
    return { path, filename, bytes }
  } catch (error) {
    const status = error instanceof FileRefusedError ? error.status : null
    const reason = `${address} could not be downloaded: ${error}`
    throw new ApiError(reason, status === null ? 'network' : 'http', status)
  }
}
