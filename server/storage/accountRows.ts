import type { DatabaseSync, SQLInputValue, StatementSync } from 'node:sqlite'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { Table } from '@fendles/core/schema/defineTable'
import { insertSql } from '@fendles/core/schema/insertSql'
import { quoteIdent } from '@fendles/core/schema/quoteIdent'
import type { NewRow, RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { type SqlValue, storedValues } from '@fendles/core/schema/storedValues'

export type AccountRows = ReturnType<typeof accountRows>

/** One account's rows. Nothing done here can reach a row of somebody else. */
export function accountRows(db: DatabaseSync, account: AccountId) {
  return {
    account,

    find<T extends Table>(table: T, id: string): StoredRow<T> | undefined {
      const sql = `${selectSql(table)} WHERE "account" = ? AND "id" = ?`
      return prepared(db, sql).get(account, id) as StoredRow<T> | undefined
    },

    /** The rows that meet a condition, which is our own SQL with its values as parameters. */
    where<T extends Table>(table: T, condition: string, ...params: SQLInputValue[]) {
      const sql = `${selectSql(table)} WHERE "account" = ? AND (${condition})`
      return prepared(db, sql).all(account, ...params) as StoredRow<T>[]
    },

    insert<T extends Table>(table: T, row: NewRow<T>): void {
      const values = storedValues(table, row)
      prepared(db, insertInto(table, values)).run(account, ...values.values())
    },

    /** Inserts the row, or sets the given columns in the one that has its id. */
    save<T extends Table>(table: T, row: NewRow<T>): void {
      const values = storedValues(table, row)
      const sets = [...values.keys()].map(
        (column) => `${quoteIdent(column)} = excluded.${quoteIdent(column)}`,
      )
      const conflict = `ON CONFLICT ("account", "id") DO UPDATE SET ${sets.join(', ')}`
      prepared(db, `${insertInto(table, values)} ${conflict}`).run(account, ...values.values())
    },

    /** Says whether there was such a row. */
    update<T extends Table>(table: T, id: string, changes: RowChanges<T>): boolean {
      const values = storedValues(table, changes)
      if (values.size === 0) return this.find(table, id) !== undefined
      const sets = [...values.keys()].map((column) => `${quoteIdent(column)} = ?`).join(', ')
      const sql = `UPDATE ${quoteIdent(table.name)} SET ${sets} WHERE "account" = ? AND "id" = ?`
      return prepared(db, sql).run(...values.values(), account, id).changes > 0
    },

    remove(table: Table, id: string): void {
      const sql = `DELETE FROM ${quoteIdent(table.name)} WHERE "account" = ? AND "id" = ?`
      prepared(db, sql).run(account, id)
    },

    /** Changes all rows that meet a condition, which is our own SQL as in `where`. */
    updateWhere<T extends Table>(
      table: T,
      changes: RowChanges<T>,
      condition: string,
      ...params: SQLInputValue[]
    ): void {
      const values = storedValues(table, changes)
      const sets = [...values.keys()].map((column) => `${quoteIdent(column)} = ?`).join(', ')
      const sql = `UPDATE ${quoteIdent(table.name)} SET ${sets} WHERE "account" = ? AND (${condition})`
      prepared(db, sql).run(...values.values(), account, ...params)
    },
  }
}

const statements = new WeakMap<DatabaseSync, Map<string, StatementSync>>()

/** Preparing a statement takes longer than running it, and the same few come again and again. */
function prepared(db: DatabaseSync, sql: string): StatementSync {
  const known = statements.get(db) ?? new Map<string, StatementSync>()
  statements.set(db, known)
  const statement = known.get(sql) ?? db.prepare(sql)
  known.set(sql, statement)
  return statement
}

const selects = new WeakMap<Table, string>()

/** Writing it out takes longer than finding a row. */
function selectSql(table: Table): string {
  const known = selects.get(table)
  if (known) return known
  const columns = Object.keys(table.columns).map(quoteIdent).join(', ')
  const sql = `SELECT ${columns} FROM ${quoteIdent(table.name)}`
  selects.set(table, sql)
  return sql
}

function insertInto(table: Table, values: Map<string, SqlValue>): string {
  return insertSql(table.name, ['account', ...values.keys()])
}
