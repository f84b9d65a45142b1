import { primaryKeyOf, type Table } from '@fendles/core/schema/defineTable'
import { insertSql } from '@fendles/core/schema/insertSql'
import type { NewRow, RowChanges } from '@fendles/core/schema/rowTypes'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { storedValues } from '@fendles/core/schema/storedValues'
import { at } from '@fendles/core/values/at'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { groupBy } from '@fendles/core/values/groupBy'
import type { LibraryTransaction } from '../database/port'

const ROWS_PER_STATEMENT = 50

export type RowWrites = ReturnType<typeof rowChangesIn>

/** Columns whose value is undefined aren't written. */
export function rowChangesIn(tx: LibraryTransaction) {
  return {
    async insert<T extends Table>(table: T, row: NewRow<T>): Promise<void> {
      const values = storedValues(table, row)
      await tx.execute(insertSql(table.name, [...values.keys()]), [...values.values()])
    },

    /** All rows must have the same columns. */
    async insertMany<T extends Table>(table: T, rows: readonly NewRow<T>[]): Promise<void> {
      for (const batch of batchesOf(rows, ROWS_PER_STATEMENT)) {
        const values = batch.map((row) => storedValues(table, row))
        const columns = [...(values[0]?.keys() ?? [])]
        const placeholders = Sql`(${joinSql(columns.map(() => Sql`?`))})`
        await tx.execute(
          Sql`INSERT INTO ${quoteIdent(table.name)} (${joinSql(columns.map(quoteIdent))})
          VALUES ${joinSql(values.map(() => placeholders))}`,
          values.flatMap((row) => columns.map((column) => row.get(column) ?? null)),
        )
      }
    },

    /** If the row exists, only updates the given columns. */
    async upsert<T extends Table>(table: T, row: NewRow<T>): Promise<void> {
      const key = primaryKeyOf(table)
      const values = storedValues(table, row)
      const sets = [...values.keys()]
        .filter((column) => column !== key)
        .map((column) => Sql`${quoteIdent(column)} = excluded.${quoteIdent(column)}`)
      const conflict = sets.length > 0 ? Sql`DO UPDATE SET ${joinSql(sets)}` : Sql`DO NOTHING`
      await tx.execute(
        Sql`${insertSql(table.name, [...values.keys()])} ON CONFLICT (${quoteIdent(key)}) ${conflict}`,
        [...values.values()],
      )
    },

    async update<T extends Table>(table: T, id: string, changes: RowChanges<T>): Promise<number> {
      const values = storedValues(table, changes)
      if (values.size === 0) return 0
      const sets = joinSql([...values.keys()].map((column) => Sql`${quoteIdent(column)} = ?`))
      const { rowsAffected } = await tx.execute(
        Sql`UPDATE ${quoteIdent(table.name)} SET ${sets} WHERE "id" = ?`,
        [...values.values(), id],
      )
      return rowsAffected
    },

    async updateMany<T extends Table>(
      table: T,
      rows: readonly { id: string; changes: RowChanges<T> }[],
    ): Promise<void> {
      const stored = rows
        .map(({ id, changes }) => ({ id, values: storedValues(table, changes) }))
        .filter(({ values }) => values.size > 0)
      const alike = groupBy(stored, ({ values }) => [...values.keys()].join())
      for (const group of alike.values()) {
        for (const batch of batchesOf(group, ROWS_PER_STATEMENT)) {
          const columns = [...at(batch, 0).values.keys()]
          // SQLite names the columns of VALUES "column1" and so on. The first is the id.
          const sets = columns.map(
            (column, n) => Sql`${quoteIdent(column)} = changed.column${n + 2}`,
          )
          const placeholders = Sql`(${joinSql([Sql`?`, ...columns.map(() => Sql`?`)])})`
          await tx.execute(
            Sql`UPDATE ${quoteIdent(table.name)} SET ${joinSql(sets)}
            FROM (VALUES ${joinSql(batch.map(() => placeholders))}) AS changed
            WHERE ${quoteIdent(table.name)}."id" = changed.column1`,
            batch.flatMap(({ id, values }) => [id, ...values.values()]),
          )
        }
      }
    },

    async remove(table: Table, id: string): Promise<number> {
      const sql = Sql`DELETE FROM ${quoteIdent(table.name)} WHERE "id" = ?`
      return (await tx.execute(sql, [id])).rowsAffected
    },
  }
}
