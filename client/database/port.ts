import type { Sql } from '@fendles/core/schema/sql'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import type { CommonPowerSyncDatabase } from '@powersync/common'

export type SqlRow = Record<string, SqlValue>

export type SqlParams = readonly SqlValue[]

/** Runs queries, inside or outside a transaction. */
export type LibraryReader = {
  getAll<Row = SqlRow>(sql: Sql, params?: SqlParams): Promise<Row[]>
  get<Row = SqlRow>(sql: Sql, params?: SqlParams): Promise<Row | null>
}

export type LibraryFileReader = LibraryReader & {
  /** Missing on phones, which don't need one. */
  typingBackup?: TypingBackup
  close(): Promise<void>
}

export type LibraryTransaction = LibraryReader & {
  execute(sql: Sql, params?: SqlParams): Promise<{ rowsAffected: number }>
}

export type LibraryDatabase = LibraryTransaction & {
  fileName: string
  /** The sync engine's own database object, for its connection and status. */
  powersync: CommonPowerSyncDatabase
  writeTransaction<Result>(work: (tx: LibraryTransaction) => Promise<Result>): Promise<Result>
  readTransaction<Result>(work: (tx: LibraryTransaction) => Promise<Result>): Promise<Result>
  onChange(tables: string[], listener: (changedTables: string[]) => void): () => void
  /** Reads synchronously, where the platform supports that. Null if the read fails. */
  readNow?: ReadNow
  typingBackup: TypingBackup
  close(): Promise<void>
}

/**
 * Typed text that isn't in the database yet, by name. A page that closes can't wait for the database, so browsers keep
 * this text in storage that is written at once. `restoreTyping` saves what is left of it when the library opens again.
 */
export type TypingBackup = {
  get(name: string): string | undefined
  set(name: string, text: string): void
  delete(name: string): void
  entries(): Iterable<[name: string, text: string]>
}

export type ReadNow = (sql: Sql, params: SqlParams) => SqlRow[] | null
