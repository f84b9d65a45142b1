import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryDatabase } from '../database/port'
import type { Api } from './api'
import type { Network } from './network'

/**
 * Background work that runs while an account is signed in. Workers start in the order of their list and stop in
 * reverse.
 */
export type LibraryWorker = {
  start(): void
  /** Tries to send everything that is waiting. */
  flush?(): Promise<unknown>
  /** Resolves once the worker has finished writing to the library. */
  stop(): void | Promise<void>
}

export type LibrarySession = {
  userId: AccountId
  db: LibraryDatabase
  api: Api
  network: Network
  /** Aborted when the session ends, before any worker stops. */
  signal: AbortSignal
  /** Reports failures that no caller waits for. */
  onError(context: string, error: unknown): void
}
