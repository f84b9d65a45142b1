import { isSynced } from '@fendles/core/schema/defineTable'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { SyncStatus } from '@powersync/common'
import { tableByName } from '../schema/tables'
import type { LibraryDatabase } from './port'

/** Tells whether rows can be trusted: an empty list means little while notes still download. */
export type Completeness = {
  isComplete(tables: string[]): boolean
  /** Tells when more is complete, or less. */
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
    /** The engine's status changes with each row that comes or goes, and whoever listens here reads. */
    subscribe(listener) {
      let known = completePriorities()
      return powersync.registerListener({
        statusChanged() {
          const before = known
          known = completePriorities()
          if (known !== before) listener()
        },
      })
    },
  }
}

/** The priority that a read of these tables waits on; null when it reads nothing synced. */
export function priorityOfTables(tables: string[]): number | null {
  const priorities = tables.flatMap((name) => syncedTableBehind(name)?.sync.priority ?? [])
  return priorities.length > 0 ? Math.max(...priorities) : null
}

/** Full-text tables are named after the table whose words they index. */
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

/** An answer that isn't the server's, such as a hotel's sign-in page, is a "Sync protocol error". */
const STORE_FAILURE =
  /^powersync_control:(?! Sync protocol error)|constraint failed|\bSQLITE_[A-Z_]+|database (or disk )?is (full|locked)|disk I\/O|QuotaExceeded|no such (table|column)|disk image is malformed|readonly database/i

/** The file itself can't take the download, so what it holds may have gaps. */
export function isStoreFailure(message: string | undefined): boolean {
  return message !== undefined && STORE_FAILURE.test(message)
}
