import { join } from 'node:path'
import type { StoredFile } from './storedFiles'

/** Ids in paths come from the database, where only UUIDs get in. */
export function filePath(
  dataFolder: string,
  account: string,
  { id, belongsTo }: Pick<StoredFile, 'id' | 'belongsTo'>,
): string {
  return join(dataFolder, 'files', account, `${belongsTo}-${id}`)
}

/** A picture of a page, which was kept for a note. */
export function picturePath(dataFolder: string, account: string, id: string): string {
  return join(dataFolder, 'files', account, `picture-${id}`)
}

/** Where uploads wait until they are whole. What lies there at a start was cut off by a stop. */
export function incomingFolder(dataFolder: string): string {
  return join(dataFolder, 'incoming')
}
