import { recoverSounds } from '@fendles/client/files/recoverSounds'
import { sweepFiles } from '@fendles/client/files/sweepFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { accountSlug, SET_ASIDE_PREFIX } from '@fendles/client/schema/libraryFile'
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
  if (!(await hasDamagedCopy(client))) await sweepFiles(client.db, client.files)
}

/** It may name files that wait for the server, and nobody can ask it. */
async function hasDamagedCopy({ userId }: LibraryClient): Promise<boolean> {
  const account = accountSlug(userId ?? '')
  const names = await databasePlatform.listDatabaseFiles()
  return names.some((name) => name.startsWith(SET_ASIDE_PREFIX) && name.includes(account))
}
