import type { CommonPowerSyncDatabase, LockContext } from '@powersync/common'
import type { Engine } from './powersyncDatabase'

type PendingRead = { run(file: LockContext): Promise<void>; reject(error: unknown): void }

/**
 * Runs reads that are requested at about the same time under a single lock. In browsers each lock takes several
 * messages between threads, which are slow while the page is drawing.
 */
export function readTogether(powersync: CommonPowerSyncDatabase): Engine {
  let waiting: PendingRead[] = []

  async function runBatch(): Promise<void> {
    // Not a copy, because reads that are requested before the lock is available still join this batch.
    const batch = waiting
    try {
      await powersync.readLock((file) => {
        waiting = []
        return Promise.all(batch.map(({ run }) => run(file)))
      })
    } catch (error) {
      if (waiting === batch) waiting = []
      for (const { reject } of batch) reject(error)
    }
  }

  function inNextBatch<Result>(read: (file: LockContext) => Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      waiting.push({ run: (file) => read(file).then(resolve, reject), reject })
      if (waiting.length === 1) void runBatch()
    })
  }

  return {
    execute: (sql, params) => powersync.execute(sql, params),
    getAll: (sql, params) => inNextBatch((file) => file.getAll(sql, params)),
    getOptional: (sql, params) => inNextBatch((file) => file.getOptional(sql, params)),
  }
}
