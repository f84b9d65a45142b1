import type { Sql } from '@fendles/core/schema/sql'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import type { CommonPowerSyncDatabase } from '@powersync/common'

export type SqlRow = Record<string, SqlValue>

export type SqlParams = readonly SqlValue[]

/** What every read needs, inside a transaction or not. The caller names the shape of its rows. */
export type LibraryReader = {
  getAll<Row = SqlRow>(sql: Sql, params?: SqlParams): Promise<Row[]>
  /** The first row, or null when there is none. */
  get<Row = SqlRow>(sql: Sql, params?: SqlParams): Promise<Row | null>
}

/** A closed library file, as SQLite reads it without the sync engine. */
export type ClosedFile = LibraryReader & { close(): Promise<void> }

export type LibraryTransaction = LibraryReader & {
  execute(sql: Sql, params?: SqlParams): Promise<{ rowsAffected: number }>
}

/** The library as the client sees it, whatever platform its file is on. */
export type LibraryDatabase = LibraryTransaction & {
  fileName: string
  /** The sync engine's own database, for its status and its upload queue. */
  powersync: CommonPowerSyncDatabase
  /** All or nothing: a failure of `work` undoes everything and reaches the caller. */
  writeTransaction<Result>(work: (tx: LibraryTransaction) => Promise<Result>): Promise<Result>
  readTransaction<Result>(work: (tx: LibraryTransaction) => Promise<Result>): Promise<Result>
  /** Gives the way to stop listening. */
  onChange(tables: string[], listener: (changedTables: string[]) => void): () => void
  /** The rows at once where the platform can, or null when that fails. */
  readNow?: ReadNow
  close(): Promise<void>
}

export type ReadNow = (sql: Sql, params: SqlParams) => SqlRow[] | null
