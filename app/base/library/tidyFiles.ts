import { recoverSounds } from '@fendles/client/files/recoverSounds'
import { sweepFiles } from '@fendles/client/files/sweepFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { accountSlug, databaseFileName } from '@fendles/client/schema/libraryFile'
import { appLog } from '../frame/appLog'
import { databasePlatform } from '../platform/libraryDatabase'
import type { UpkeepJob } from './createPhoneRuntime'
import { whenDownloaded } from './whenDownloaded'

/** Saves sounds that a crash left behind, and removes files that nothing refers to any more. */
export const tidyFiles: UpkeepJob = (client) =>
  whenDownloaded(client, () => {
    tidy(client).catch((error) => appLog.warn('files.tidy', { cause: String(error) }))
  })

async function tidy(client: LibraryClient): Promise<void> {
  await recoverSounds(client)
  if (!(await hasOtherCopy(client))) await sweepFiles(client.db, client.files)
}

/** It may name files that wait for the server, and nobody can ask it. */
async function hasOtherCopy({ userId }: LibraryClient): Promise<boolean> {
  if (userId === null) return false
  const own = databaseFileName(userId)
  const names = await databasePlatform.listDatabaseFiles()
  const copies = names.filter((name) => name.includes(accountSlug(userId)))
  return copies.some((name) => name.endsWith('.db') && name !== own)
}
