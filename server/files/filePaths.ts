import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { StoredFile } from './storedFiles'

export function accountFolder(dataFolder: string, account: AccountId): string {
  return join(dataFolder, 'files', account)
}

/** The path can't leave the account's folder, because the server only accepts UUIDs as file ids. */
export function filePath(
  dataFolder: string,
  account: AccountId,
  { id, belongsTo }: Pick<StoredFile, 'id' | 'belongsTo'>,
): string {
  return join(accountFolder(dataFolder, account), fileName({ id, belongsTo }))
}

export function fileName({ id, belongsTo }: Pick<StoredFile, 'id' | 'belongsTo'>): string {
  return `${belongsTo}-${id}`
}

/** For pictures from web pages. */
export function picturePath(dataFolder: string, account: AccountId, id: string): string {
  return join(accountFolder(dataFolder, account), `picture-${id}`)
}

/** What has arrived of a file. If the upload is interrupted, the device later sends only the rest. */
export function partPath(
  dataFolder: string,
  account: AccountId,
  file: Pick<StoredFile, 'id' | 'belongsTo'>,
): string {
  return join(incomingFolder(dataFolder), `${account}-${fileName(file)}`)
}

/** For temporary files, such as incomplete uploads. Emptied when the server starts. */
export function incomingFolder(dataFolder: string): string {
  return join(dataFolder, 'incoming')
}
