import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryDatabase } from '../database/port'
import type { Api } from './api'
import type { Network } from './network'

/**
 * A part of the client that works by itself while an account is signed in. Workers start in the
 * order of their list and stop the other way round.
 */
export type LibraryWorker = {
  start(): void
  /** Sends what waits, or fails with what keeps it from going. */
  flush?(): Promise<unknown>
  /** Resolves once the worker has nothing more to write into the library. */
  stop(): void | Promise<void>
}

/** What workers work with. */
export type LibrarySession = {
  userId: AccountId
  db: LibraryDatabase
  api: Api
  network: Network
  /** Fires when the session ends, before any worker stops. */
  signal: AbortSignal
  /** Hears of failures that nobody waits for. */
  onError(context: string, error: unknown): void
}
