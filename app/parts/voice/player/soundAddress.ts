import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { soundPath } from '@fendles/core/files/filePaths'
import { api } from '../../../base/api/api'

/** Where the sound of a recording is on this device. One that comes from the server stays here. */
export async function soundAddress(
  { files }: Pick<LibraryClient, 'files'>,
  recordingId: string,
): Promise<string> {
  const path = soundPath(recordingId)
  const here = await files.addressOf(path)
  if (here) return here
  const { url } = await api.getRecordingSound(recordingId)
  await files.copyIn(path, url)
  return (await files.addressOf(path)) ?? url
}
