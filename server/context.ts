import type { DatabaseSync } from 'node:sqlite'
import { createTokens, type Tokens } from './people/tokens'
import type { Settings } from './settings'
import { openDatabase } from './storage/database'
import { createSyncLog, type SyncLog } from './sync/syncLog'
import { createWakeUps, type WakeUps } from './sync/wakeUps'

/** What every part of the server works with. */
export type ServerContext = {
  settings: Settings
  db: DatabaseSync
  log: SyncLog
  tokens: Tokens
  wakeUps: WakeUps
}

export function openContext(settings: Settings): ServerContext {
  const db = openDatabase(settings.dataFolder)
  return {
    settings,
    db,
    log: createSyncLog(db),
    tokens: createTokens(settings.dataFolder),
    wakeUps: createWakeUps(),
  }
}
