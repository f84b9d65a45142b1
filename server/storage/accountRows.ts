import type { SQLInputValue } from 'node:sqlite'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { Table } from '@fendles/core/schema/defineTable'
import { insertSql } from '@fendles/core/schema/insertSql'
import type { NewRow, RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { type SqlValue, storedValues } from '@fendles/core/schema/storedValues'
import type { Database } from './database'
import { prepared } from './prepared'

export type AccountRows = ReturnType<typeof accountRows>

/** Use after a column name. The parameter is a JSON array of values. */
export const IS_ONE_OF_SQL = Sql`IN (SELECT value FROM json_each(?))`

/** Reads and writes the rows of one account. Only `isTaken` looks at other people's rows. */
export function accountRows(db: Database, account: AccountId) {
  return {
    account,
    /** For queries about several accounts, such as who may see a note. */
    db,

    find<T extends Table>(table: T, id: string): StoredRow<T> | undefined {
      const sql = Sql`${selectSql(table)} WHERE "account" = ? AND "id" = ?`
      return prepared(db, sql).get(account, id) as StoredRow<T> | undefined
    },

    /** Whether another account has a row with this id. */
    isTaken(table: Table, id: string): boolean {
      const sql = Sql`SELECT 1 FROM ${quoteIdent(table.name)} WHERE "id" = ? AND "account" <> ?`
      return prepared(db, sql).get(id, account) !== undefined
    },

    /** Returns the rows that exist, in the order of the ids. */
    findAll<T extends Table>(table: T, ids: readonly string[]): StoredRow<T>[] {
      const found = this.where(table, Sql`"id" ${IS_ONE_OF_SQL}`, JSON.stringify(ids))
      const byId = new Map<unknown, StoredRow<T>>(found.map((row) => [row.id, row]))
      return ids.map((id) => byId.get(id)).filter((row) => row !== undefined)
    },

    where<T extends Table>(table: T, condition: Sql, ...params: SQLInputValue[]) {
      const sql = Sql`${selectSql(table)} WHERE "account" = ? AND (${condition})`
      return prepared(db, sql).all(account, ...params) as StoredRow<T>[]
    },

    first<T extends Table>(
      table: T,
      { order, limit }: { order: Sql; limit: number },
      condition: Sql,
      ...params: SQLInputValue[]
    ) {
      const sql = Sql`${selectSql(table)} WHERE "account" = ? AND (${condition}) ORDER BY ${order} LIMIT ?`
      return prepared(db, sql).all(account, ...params, limit) as StoredRow<T>[]
    },

    /** Returns only the ids of the rows that match a condition, because reading thousands of whole rows is slow. */
    idsWhere<T extends Table>(table: T, condition: Sql, ...params: SQLInputValue[]) {
      const sql = Sql`SELECT "id" FROM ${quoteIdent(table.name)} WHERE "account" = ? AND (${condition})`
      const found = prepared(db, sql).all(account, ...params) as Pick<StoredRow<T>, 'id'>[]
      return found.map(({ id }) => id)
    },

    insert<T extends Table>(table: T, row: NewRow<T>): void {
      const values = storedValues(table, row)
      prepared(db, insertIntoSql(table, values)).run(account, ...values.values())
    },

    /** Inserts the row. If one with this id exists, updates the given columns. */
    save<T extends Table>(table: T, row: NewRow<T>): void {
      const values = storedValues(table, row)
      const sql = Sql`${insertIntoSql(table, values)} ${orUpdateSql(values)}`
      prepared(db, sql).run(account, ...values.values())
    },

    /** Saves rows that all have the same columns, three times as fast as one statement per row. */
    saveAll<T extends Table>(table: T, rows: readonly NewRow<T>[]): void {
      const all = rows.map((row) => storedValues(table, row))
      const [first] = all
      if (!first) return
      const names = [...first.keys()].map(quoteIdent)
      const parts = names.map((_, index) => Sql`value ->> ${index}`)
      // Without "WHERE true", SQLite would read ON CONFLICT as a part of the SELECT.
      const sql = Sql`INSERT INTO ${quoteIdent(table.name)} ("account", ${joinSql(names)})
        SELECT ?, ${joinSql(parts)}
        FROM json_each(?) WHERE true ${orUpdateSql(first)}`
      prepared(db, sql).run(account, JSON.stringify(all.map((values) => [...values.values()])))
    },

    /** Returns whether the row existed. */
    update<T extends Table>(table: T, id: string, changes: RowChanges<T>): boolean {
      const values = storedValues(table, changes)
      if (values.size === 0) return this.find(table, id) !== undefined
      const sql = Sql`UPDATE ${quoteIdent(table.name)} SET ${setsSql(values)} WHERE "account" = ? AND "id" = ?`
      return prepared(db, sql).run(...values.values(), account, id).changes > 0
    },

    /** Updates rows with one statement. All changes must have the same columns. */
    updateAll<T extends Table>(
      table: T,
      changes: readonly (RowChanges<T> & { id: string })[],
    ): void {
      const all = changes.map((change) => storedValues(table, change))
      const [first] = all
      if (!first) return
      const name = quoteIdent(table.name)
      const columns = [...first.keys()]
      const given = (column: string) => Sql`changes.value ->> ${columns.indexOf(column)}`
      const sets = columns
        .filter((column) => column !== 'id')
        .map((column) => Sql`${quoteIdent(column)} = ${given(column)}`)
      // Materialized, because SQLite would otherwise go through all rows of the account for each change.
      const sql = Sql`WITH changes AS MATERIALIZED (SELECT value FROM json_each(?))
        UPDATE ${name} SET ${joinSql(sets)} FROM changes
        WHERE ${name}."account" = ? AND ${name}."id" = ${given('id')}`
      prepared(db, sql).run(JSON.stringify(all.map((values) => [...values.values()])), account)
    },

    remove(table: Table, id: string): void {
      const sql = Sql`DELETE FROM ${quoteIdent(table.name)} WHERE "account" = ? AND "id" = ?`
      prepared(db, sql).run(account, id)
    },

    /** Deletes rows, five times as fast as one statement per row. */
    removeAll(table: Table, ids: readonly string[]): void {
      const sql = Sql`DELETE FROM ${quoteIdent(table.name)} WHERE "account" = ? AND "id" ${IS_ONE_OF_SQL}`
      prepared(db, sql).run(account, JSON.stringify(ids))
    },

    updateWhere<T extends Table>(
      table: T,
      changes: RowChanges<T>,
      condition: Sql,
      ...params: SQLInputValue[]
    ): void {
      const values = storedValues(table, changes)
      const sql = Sql`UPDATE ${quoteIdent(table.name)} SET ${setsSql(values)} WHERE "account" = ? AND (${condition})`
      prepared(db, sql).run(...values.values(), account, ...params)
    },

    /** Adds 1 to `column`, where null counts as 0, and makes the other `changes`. */
    countUp<T extends Table>(
      table: T,
      ids: readonly string[],
      { column, changes }: { column: keyof T['columns'] & string; changes: RowChanges<T> },
    ): void {
      const values = storedValues(table, changes)
      const number = quoteIdent(column)
      const sql = Sql`UPDATE ${quoteIdent(table.name)}
        SET ${number} = coalesce(${number}, 0) + 1, ${setsSql(values)}
        WHERE "account" = ? AND "id" ${IS_ONE_OF_SQL}`
      prepared(db, sql).run(...values.values(), account, JSON.stringify(ids))
    },
  }
}

const selects = new WeakMap<Table, Sql>()

/** Cached, because generating the SQL takes longer than finding a row. */
function selectSql(table: Table): Sql {
  const cached = selects.get(table)
  if (cached) return cached
  const columns = joinSql(Object.keys(table.columns).map(quoteIdent))
  const sql = Sql`SELECT ${columns} FROM ${quoteIdent(table.name)}`
  selects.set(table, sql)
  return sql
}

function setsSql(values: Map<string, SqlValue>): Sql {
  const sets = [...values.keys()].map((column) => Sql`${quoteIdent(column)} = ?`)
  return joinSql(sets)
}

function orUpdateSql(values: Map<string, SqlValue>): Sql {
  const names = [...values.keys()].map(quoteIdent)
  const sets = names.map((name) => Sql`${name} = excluded.${name}`)
  return Sql`ON CONFLICT ("account", "id") DO UPDATE SET ${joinSql(sets)}`
}

function insertIntoSql(table: Table, values: Map<string, SqlValue>): Sql {
  return insertSql(table.name, ['account', ...values.keys()])
}
