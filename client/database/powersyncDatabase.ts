import type { CommonPowerSyncDatabase, LockContext } from '@powersync/common'
import type { LibraryDatabase, LibraryTransaction, ReadNow, SqlParams } from './port'

export type WrapOptions = {
  fileName: string
  readNow?: ReadNow
  /** Runs once the engine has closed the file. */
  onClosed?: () => void | Promise<void>
}

export function wrapPowerSyncDatabase(
  powersync: CommonPowerSyncDatabase,
  { fileName, readNow, onClosed }: WrapOptions,
): LibraryDatabase {
  return {
    ...statementsOf(powersync),
    fileName,
    powersync,
    readNow,
    writeTransaction: (work) => powersync.writeTransaction((tx) => work(statementsOf(tx))),
    readTransaction: (work) => powersync.readTransaction((tx) => work(statementsOf(tx))),
    tablesRead: (sql, params) => powersync.resolveTables(sql, copyOf(params)),
    onChange(tables, listener) {
      // The engine's own way to stop would still let a change through that it has already noticed.
      const listening = new AbortController()
      powersync.onChange(
        { onChange: ({ changedTables }) => listener(changedTables) },
        { tables, throttleMs: 0, signal: listening.signal },
      )
      return () => listening.abort()
    },
    async close() {
      await powersync.close()
      await onClosed?.()
    },
  }
}

function statementsOf(
  engine: Pick<LockContext, 'execute' | 'getAll' | 'getOptional'>,
): LibraryTransaction {
  return {
    async execute(sql, params) {
      const { rowsAffected } = await engine.execute(sql, copyOf(params))
      return { rowsAffected: rowsAffected ?? 0 }
    },
    getAll: (sql, params) => engine.getAll(sql, copyOf(params)),
    get: (sql, params) => engine.getOptional(sql, copyOf(params)),
  }
}

/** The engine may hand its list to another thread, so it never gets the caller's. */
function copyOf(params: SqlParams = []) {
  return [...params]
}
