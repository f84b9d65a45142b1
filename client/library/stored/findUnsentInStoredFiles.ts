import { Schema } from '@powersync/common'
import { hasTable } from '../../database/hasTable'
import type { DatabasePlatform } from '../../database/openDatabaseFile'
import { client_state } from '../../schema/deviceTables'
import { accountSlug } from '../../schema/libraryFile'
import { ensureLocalTablesStatements } from '../../schema/statements'
import { findUnsentWork, NOTHING_UNSENT, type UnsentApproval, type UnsentWork } from '../unsentWork'
import { storedFilesOf } from './storedFiles'
import type { StoredFilesOptions } from './takeOverStoredFiles'

/** What would go with this library from files that `takeOverStoredFiles` had to leave. */
export async function findUnsentInStoredFiles({
  platform,
  userId,
  onError,
}: StoredFilesOptions): Promise<UnsentWork[]> {
  const found: UnsentWork[] = []
  for (const { name: fileName } of await storedFilesOf(platform, userId)) {
    // Without an account in its name, a file stays.
    if (!fileName.includes(accountSlug(userId))) continue
    try {
      const left = await platform.whileUnused(fileName, () => findUnsentInFile(platform, fileName))
      if (left) found.push(left)
    } catch (error) {
      onError('counting in an older library', error)
      found.push(somethingIn(fileName))
    }
  }
  return found
}

/** Nobody can say what is in it, so the person has to agree before it goes. */
function somethingIn(fileName: string): UnsentWork {
  const unsent = { ...NOTHING_UNSENT, changes: 1, total: 1 }
  return { unsent, approval: new Set([fileName]) }
}

/** For any library file, whichever version of the app made it. */
export async function findUnsentInFile(
  platform: DatabasePlatform,
  fileName: string,
  approved?: UnsentApproval,
): Promise<UnsentWork | null> {
  const file = await platform.openDatabase({ fileName, schema: new Schema({}) })
  try {
    if (!(await hasTable(file, client_state.name))) return null
    for (const statement of ensureLocalTablesStatements()) await file.execute(statement)
    return await findUnsentWork(file, approved)
  } finally {
    await file.close()
  }
}
