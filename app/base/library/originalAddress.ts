import type { OriginalId } from '@fendles/client/files/createOriginalKeeper'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { sharedFilesOf, sharedFilesRead } from '@fendles/client/reads/sharing/sharedFiles'

/**
 * Where a file from another person's note is stored on this device after it was downloaded for this purpose. Null for
 * files in the person's own notes.
 */
export async function originalAddress(
  client: Pick<LibraryClient, 'db' | 'files' | 'keepOriginal'>,
  original: OriginalId,
): Promise<string | null> {
  const theirs = sharedFilesOf(await readOnce(client.db, sharedFilesRead(original.noteId)))
  if (!theirs.some(({ id, kind }) => id === original.id && kind === original.kind)) return null
  return client.files.addressOf(await client.keepOriginal(original))
}
