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
