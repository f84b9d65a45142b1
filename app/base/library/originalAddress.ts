import type { OriginalId } from '@fendles/client/files/createOriginalDownloader'
import { OriginalUnavailableError } from '@fendles/client/files/originalUnavailableError'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { sharedFilesOf, sharedFilesRead } from '@fendles/client/reads/sharing/sharedFiles'

/**
 * Returns the address on this device of a file that someone else shares, after downloading it if necessary. Null for
 * all other files.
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
