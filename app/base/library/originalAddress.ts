import type { OriginalId } from '@fendles/client/files/createOriginalDownloader'
import { OriginalUnavailableError } from '@fendles/client/files/originalUnavailableError'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { sharedFilesOf, sharedFilesRead } from '@fendles/client/reads/sharing/sharedFiles'

/**
 * Finds a file on another person's note, downloads it if necessary, and returns its address on this
 * device. Null for all other files: the caller looks for those itself.
 */
export async function originalAddress(
  client: Pick<LibraryClient, 'db' | 'files' | 'downloadOriginal'>,
  original: OriginalId,
): Promise<string | null> {
  const theirs = sharedFilesOf(await readOnce(client.db, sharedFilesRead(original.noteId)))
  if (!theirs.some(({ id, kind }) => id === original.id && kind === original.kind)) return null
  return client.files.addressOf(await client.downloadOriginal(original))
}

export function whyNotOpened(error: unknown, otherwise: string): string {
  return error instanceof OriginalUnavailableError ? error.message : otherwise
}
