import { existsSync, readdirSync } from 'node:fs'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { Settings } from '../settings'
import type { Database } from '../storage/database'
import { accountFolder, fileName, filePath } from './filePaths'
import type { StoredFile } from './storedFiles'

export type MissingFiles = ReturnType<typeof findMissingFiles>

type Uploaded = Pick<StoredFile, 'id' | 'belongsTo'> & { account: AccountId }

/**
 * Finds uploaded files that aren't in the data folder, for example because only the database was restored from a backup.
 * Devices that still have them send them again.
 */
export function findMissingFiles(db: Database, { dataFolder }: Pick<Settings, 'dataFolder'>) {
  const uploaded = db.prepare(Sql`SELECT account, id, belongs_to AS belongsTo FROM stored_files
    WHERE sha256 IS NOT NULL ORDER BY account`)
  const missing: Uploaded[] = []
  let account: AccountId | null = null
  // Listing a folder once is much faster than looking for each of its files.
  let stored = new Set<string>()
  for (const file of uploaded.iterate() as Iterable<Uploaded>) {
    if (file.account !== account) {
      account = file.account
      const folder = accountFolder(dataFolder, account)
      stored = new Set(existsSync(folder) ? readdirSync(folder) : [])
    }
    if (!stored.has(fileName(file))) missing.push(file)
  }
  return {
    count: missing.length,
    /** The account's files that haven't been sent again yet. */
    of: (owner: AccountId): string[] =>
      missing
        .filter((file) => file.account === owner && !existsSync(filePath(dataFolder, owner, file)))
        .map(({ id }) => id),
  }
}
