import type { Sql } from '@fendles/core/schema/sql'

/** What the check needs of the device that it runs on. */
export type CheckPort = {
  platform: 'ios' | 'android' | 'web'
  /** An empty file, whatever an earlier run left. */
  openConnection(): Promise<CheckConnection>
  /** Opens a second file as the library does, and gives the version of the sync add-on. */
  openThroughSyncLibrary(): Promise<string>
  removeScratchFiles(): Promise<void>
}

export type CheckConnection = {
  execute(sql: Sql, params?: string[]): Promise<Record<string, unknown>[]>
  /** Does nothing where SQLite has it built in. */
  loadAddon(): void
  deleteDatabase(): Promise<void>
}

export const DIRECT_FILE = 'native-check-direct.db'
export const SYNC_FILE = 'native-check-sync.db'
