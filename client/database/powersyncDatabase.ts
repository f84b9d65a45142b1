import type { Sql } from '@fendles/core/schema/sql'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import type { CommonPowerSyncDatabase, LockContext } from '@powersync/common'
import type {
  LibraryDatabase,
  LibraryReader,
  LibraryTransaction,
  ReadNow,
  SqlParams,
  TypingBackup,
} from './port'

type WrapOptions = {
  fileName: string
  /** Replaces the engine's own methods for statements outside transactions, on platforms where they are too slow. */
  statements?: Engine
  readNow?: ReadNow
  /** Phones don't need one, because an app can save before it ends. */
  typingBackup?: TypingBackup
  onClosed?: () => void | Promise<void>
}

export function wrapPowerSyncDatabase(
  powersync: CommonPowerSyncDatabase,
  { fileName, statements = powersync, readNow, typingBackup = new Map(), onClosed }: WrapOptions,
): LibraryDatabase {
  return {
    ...statementsOf(statements),
    fileName,
    powersync,
    readNow: readNow && ((sql, params) => convertBytes(readNow(sql, copyOf(params)))),
    typingBackup,
    writeTransaction: (work) => powersync.writeTransaction((tx) => runInside(tx, work)),
    readTransaction: (work) => powersync.readTransaction((tx) => runInside(tx, work)),
    onChange(tables, listener) {
      // Use a signal: with the engine's own unsubscribe function, a change it had already noticed would still arrive.
      const listening = new AbortController()
      powersync.onChange(
        { onChange: ({ changedTables }) => listener(changedTables) },
        { tables, throttleMs: 0, signal: listening.signal },
      )
      return () => listening.abort()
    },
    async close() {
      try {
        // In browsers the engine aborts running writes, so wait for them first. Waiting fails if the file is damaged.
        await powersync.writeLock(async () => {}).catch(() => {})
        await powersync.close()
      } finally {
        await onClosed?.()
      }
    },
  }
}

/** Wraps the query function of a database file that was opened without PowerSync. */
export function readerOf(
  rowsOf: (sql: Sql, params: SqlValue[]) => Promise<Record<string, unknown>[]>,
): LibraryReader {
  const getAll = async <Row>(sql: Sql, params?: SqlParams) =>
    convertBytes(await rowsOf(sql, copyOf(params))) as Row[]
  return {
    getAll,
    get: async <Row>(sql: Sql, params?: SqlParams) => (await getAll<Row>(sql, params))[0] ?? null,
  }
}

export type Engine = Pick<LockContext, 'execute' | 'getAll' | 'getOptional'>

async function runInside<Result>(
  engine: Engine,
  work: (tx: LibraryTransaction) => Promise<Result>,
): Promise<Result> {
  let isOver = false
  const refuseWhenOver = () => {
    // The engine would still run the statement, and keep its changes even if the transaction was rolled back.
    if (isOver) throw new Error('The transaction is over: one of its statements was not awaited.')
  }
  try {
    return await work(statementsOf(engine, refuseWhenOver))
  } finally {
    isOver = true
  }
}

function statementsOf(engine: Engine, beforeEach = () => {}): LibraryTransaction {
  return {
    async execute(sql, params) {
      beforeEach()
      const { rowsAffected } = await engine.execute(sql, copyOf(params))
      return { rowsAffected: rowsAffected ?? 0 }
    },
    async getAll<Row>(sql: Sql, params?: SqlParams) {
      beforeEach()
      return convertBytes(await engine.getAll<Row & Record<string, unknown>>(sql, copyOf(params)))
    },
    async get<Row>(sql: Sql, params?: SqlParams) {
      beforeEach()
      const row = await engine.getOptional<Row & Record<string, unknown>>(sql, copyOf(params))
      convertBytes(row && [row])
      return row
    },
  }
}

/** Phones return bytes as an ArrayBuffer. */
function convertBytes<Rows extends Record<string, unknown>[] | null>(rows: Rows): Rows {
  for (const row of rows ?? []) {
    for (const column in row) {
      const value = row[column]
      if (value instanceof ArrayBuffer) row[column] = new Uint8Array(value)
    }
  }
  return rows
}

/** The engine's types don't accept readonly lists. */
function copyOf(params: SqlParams = []) {
  return [...params]
}
