import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { AccountId } from '@fendles/core/ids/recordId'
import { incomingFolder } from './filePaths'

/** Long enough to continue an upload on the next day. */
const MAX_PART_AGE_MS = 2 * DAY_MS

/** Deletes what arrived of interrupted uploads: those of one account, or all old ones. */
export async function removeParts(dataFolder: string, account?: AccountId): Promise<void> {
  const folder = incomingFolder(dataFolder)
  for (const name of await readdir(folder).catch(() => [])) {
    const path = join(folder, name)
    const changedAt = (await stat(path).catch(() => null))?.mtimeMs ?? 0
    const isOld = changedAt < Date.now() - MAX_PART_AGE_MS
    if (account ? name.startsWith(account) : isOld) await rm(path, { force: true })
  }
}
