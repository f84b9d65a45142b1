import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { StoredFile } from './storedFiles'

export function accountFolder(dataFolder: string, account: AccountId): string {
  return join(dataFolder, 'files', account)
}

/** Ids in paths come from the database, where only UUIDs get in. */
export function filePath(
  dataFolder: string,
  account: AccountId,
  { id, belongsTo }: Pick<StoredFile, 'id' | 'belongsTo'>,
): string {
  return join(accountFolder(dataFolder, account), `${belongsTo}-${id}`)
}

/** A picture of a page, which was kept for a note. */
export function picturePath(dataFolder: string, account: AccountId, id: string): string {
  return join(accountFolder(dataFolder, account), `picture-${id}`)
}

/** Where uploads wait until they are whole. What lies there at a start was cut off by a stop. */
export function incomingFolder(dataFolder: string): string {
  return join(dataFolder, 'incoming')
}
