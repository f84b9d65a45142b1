import type { Sql } from '@fendles/core/schema/sql'

/** What `runNativeLibraryCheck` needs from the device. */
export type CheckPort = {
  platform: 'ios' | 'android' | 'web'
  /** Opens an empty file, deleting what an earlier run may have left. */
  openConnection(): Promise<CheckConnection>
  /** Opens a second file in the same way as the app opens a library, and returns the version of the sync add-on. */
  openThroughSyncLibrary(): Promise<string>
  removeScratchFiles(): Promise<void>
}

export type CheckConnection = {
  execute(sql: Sql, params?: string[]): Promise<Record<string, unknown>[]>
  /** Does nothing if the sync add-on is built into SQLite. */
  loadAddon(): void
  dispose(): Promise<void>
}

export const DIRECT_FILE = 'native-check-direct.db'
export const SYNC_FILE = 'native-check-sync.db'
