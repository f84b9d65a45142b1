import { api } from '@fendles/app/base/api/api'
import { originalAddress } from '@fendles/app/base/library/originalAddress'
import { copyFromServer } from '@fendles/client/files/copyFromServer'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { soundPath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'

/** Finds the address of a recording's sound file, which is downloaded first if necessary. */
export async function soundAddress(
  client: Pick<LibraryClient, 'db' | 'files' | 'downloadOriginal'>,
  { id, noteId }: { id: string; noteId: NoteId },
): Promise<string> {
  const sharedFile = await originalAddress(client, { id, noteId, kind: 'recordings' })
  if (sharedFile) return sharedFile
  const { files } = client
  const path = soundPath(id)
  const storedFile = await files.addressOf(path)
  if (storedFile) return storedFile
  const { url, byteSize } = await api.getRecordingAudio(id)
  await copyFromServer(files, { path, url, byteSize })
  return (await files.addressOf(path)) ?? url
}
