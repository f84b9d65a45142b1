import { Schema } from '@powersync/common'
import { hasTable } from '../../database/hasTable'
import type { DatabasePlatform } from '../../database/openDatabaseFile'
import { client_state } from '../../schema/deviceTables'
import { accountSlug } from '../../schema/libraryFile'
import { ensureLocalTablesStatements } from '../../schema/statements'
import { findUnsentWork, NOTHING_UNSENT, type UnsentApproval, type UnsentWork } from '../unsentWork'
import type { StoredFilesOptions } from './migrateStoredFiles'
import { storedFilesOf } from './storedFiles'

/**
 * Finds unsent work in files that `migrateStoredFiles` couldn't migrate and that signing out would
 * delete.
 */
export async function findUnsentInStoredFiles({
  platform,
  userId,
  onError,
}: StoredFilesOptions): Promise<UnsentWork[]> {
  const found: UnsentWork[] = []
  for (const { name: fileName } of await storedFilesOf(platform, userId)) {
    // Signing out doesn't delete files without the account in their names.
    if (!fileName.includes(accountSlug(userId))) continue
    try {
      const unsentWork = await platform.whileUnused(fileName, () =>
        findUnsentInFile(platform, fileName),
      )
      if (unsentWork) found.push(unsentWork)
    } catch (error) {
      onError('counting in an older library', error)
      found.push(oneUnsentChange(fileName))
    }
  }
  return found
}

/** For a file whose unsent changes can't be counted, so that the person is asked before it is removed. */
function oneUnsentChange(fileName: string): UnsentWork {
  const unsent = { ...NOTHING_UNSENT, changes: 1, total: 1 }
  return { unsent, approval: new Set([fileName]) }
}

/** Works for the library file of any app version. */
export async function findUnsentInFile(
  platform: DatabasePlatform,
  fileName: string,
  approved?: UnsentApproval,
): Promise<UnsentWork | null> {
  const file = await platform.openDatabase({ fileName, schema: new Schema({}) })
  try {
    if (!(await hasTable(file, client_state.name))) return null
    const hasBackup = [...file.typingBackup.entries()].length > 0
    if (hasBackup && !approved?.has(fileName)) return oneUnsentChange(fileName)
    for (const statement of ensureLocalTablesStatements()) await file.execute(statement)
    return await findUnsentWork(file, approved)
  } finally {
    await file.close()
  }
}
