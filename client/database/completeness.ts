import { isSynced } from '@fendles/core/schema/defineTable'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { SyncStatus } from '@powersync/common'
import { tableByName } from '../schema/tables'
import type { LibraryDatabase } from './port'

/** Tells whether tables have finished downloading. Until then, an empty result doesn't mean there is nothing. */
export type Completeness = {
  isComplete(tables: string[]): boolean
  subscribe(listener: () => void): () => void
}

export const alwaysComplete: Completeness = {
  isComplete: () => true,
  subscribe: () => () => {},
}

const PRIORITIES = [...new Set(syncedTableList.map(({ sync }) => sync.priority))]

export function createCompleteness({ powersync }: LibraryDatabase): Completeness {
  const completePriorities = () =>
    PRIORITIES.filter((priority) => isPriorityComplete(powersync.currentStatus, priority)).join()
  return {
    isComplete(tables) {
      const priority = priorityOfTables(tables)
      return priority === null || isPriorityComplete(powersync.currentStatus, priority)
    },
    /**
     * Calls `listener` only when the results of `isComplete` may have changed. The sync status
     * changes much more often during a download, and listeners query the database each time.
     */
    subscribe(listener) {
      let complete = completePriorities()
      return powersync.registerListener({
        statusChanged() {
          const before = complete
          complete = completePriorities()
          if (complete !== before) listener()
        },
      })
    },
  }
}

/** Null if none of the tables is synced. */
export function priorityOfTables(tables: string[]): number | null {
  const priorities = tables.flatMap((name) => syncedTableBehind(name)?.sync.priority ?? [])
  return priorities.length > 0 ? Math.max(...priorities) : null
}

/** Full-text tables are named after the table they index. */
function syncedTableBehind(name: string) {
  const table = tableByName(name)
  if (table) return isSynced(table) ? table : undefined
  return syncedTableList.find((synced) => name.startsWith(`${synced.name}_fts`))
}

type DownloadStatus = Pick<SyncStatus, 'hasSynced' | 'downloadError' | 'statusForPriority'>

export function isPriorityComplete(status: DownloadStatus, priority: number): boolean {
  if (status.hasSynced) return true
  if (isStoreFailure(status.downloadError?.message)) return false
  return status.statusForPriority(priority)?.hasSynced === true
}

/**
 * Matches error messages of a device that can't store what it downloads. "Sync protocol error" is excluded, because it
 * means that something other than our server responded, such as a hotel's sign-in page.
 */
const STORE_FAILURE =
  /^powersync_control:(?! Sync protocol error)|constraint failed|\bSQLITE_[A-Z_]+|database (or disk )?is (full|locked)|disk I\/O|QuotaExceeded|no such (table|column)|disk image is malformed|readonly database/i

/** The library may have gaps after such a failure. */
export function isStoreFailure(message: string | undefined): boolean {
  return message !== undefined && STORE_FAILURE.test(message)
}
