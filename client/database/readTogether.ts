import type { CommonPowerSyncDatabase, LockContext } from '@powersync/common'
import type { Engine } from './powersyncDatabase'

type Question = { ask(file: LockContext): Promise<void>; fail(error: unknown): void }

/**
 * Runs reads that are requested at about the same time under a single lock. In browsers each lock takes several
 * messages between threads, which are slow while the page is drawing.
 */
export function readTogether(powersync: CommonPowerSyncDatabase): Engine {
  /** Reads that share the next lock. */
  let waiting: Question[] = []

  async function takeTurn(): Promise<void> {
    const questions = waiting
    try {
      await powersync.readLock((file) => {
        waiting = []
        return Promise.all(questions.map(({ ask }) => ask(file)))
      })
    } catch (error) {
      if (waiting === questions) waiting = []
      for (const { fail } of questions) fail(error)
    }
  }

  function inNextTurn<Answer>(read: (file: LockContext) => Promise<Answer>): Promise<Answer> {
    return new Promise((resolve, fail) => {
      waiting.push({ ask: (file) => read(file).then(resolve, fail), fail })
      if (waiting.length === 1) void takeTurn()
    })
  }

  return {
    execute: (sql, params) => powersync.execute(sql, params),
    getAll: (sql, params) => inNextTurn((file) => file.getAll(sql, params)),
    getOptional: (sql, params) => inNextTurn((file) => file.getOptional(sql, params)),
  }
}
