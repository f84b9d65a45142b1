import { recoverRecordings } from '@fendles/client/files/recoverRecordings'
import { sweepFiles } from '@fendles/client/files/sweepFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { accountSlug, databaseFileName } from '@fendles/client/schema/libraryFile'
import { appLog } from '../frame/appLog'
import { databasePlatform } from '../platform/database/libraryDatabase'
import type { UpkeepJob } from './createPhoneRuntime'
import { whenDownloaded } from './whenDownloaded'

/** Recovers interrupted recordings, and deletes files that nothing refers to. */
export const tidyFiles: UpkeepJob = (client) =>
  whenDownloaded(client, () => {
    tidy(client).catch((error) => appLog.warn('files.tidy', { cause: String(error) }))
  })

async function tidy(client: LibraryClient): Promise<void> {
  await recoverRecordings(client)
  await sweepFiles(client.db, client.files, { keepUnknown: await hasOtherCopy(client) })
}

/**
 * Whether this phone has another database of the account: a damaged one, or one from another
 * version of the app. Its files must be kept, because they may not have been uploaded.
 */
async function hasOtherCopy({ userId }: LibraryClient): Promise<boolean> {
  if (userId === null) return false
  const currentName = databaseFileName(userId)
  const names = await databasePlatform.listDatabaseFiles()
  const copies = names.filter((name) => name.includes(accountSlug(userId)))
  return copies.some((name) => name.endsWith('.db') && name !== currentName)
}
