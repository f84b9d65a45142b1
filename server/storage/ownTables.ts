import { joinSql, Sql } from '@fendles/core/schema/sql'

/**
 * Hides the rows of other accounts in some tables, so that a query can use the same conditions as devices. The query begins
 * with it, and gets the account as "?1".
 */
export function withOwnTablesSql(...tables: readonly Sql[]): Sql {
  return Sql`WITH ${joinSql(tables.map((table) => ownRowsSql(table, table)))}`
}

/**
 * Like `withOwnTablesSql`, for queries that look up the things of notes. Without this index, SQLite would read all links of
 * the account for each note.
 */
export function withOwnThingsSql(...tables: readonly Sql[]): Sql {
  const links = ownRowsSql(Sql`item_entities`, Sql`item_entities INDEXED BY item_entities_item_idx`)
  return Sql`${withOwnTablesSql(Sql`items`, Sql`entities`, ...tables)}, ${links}`
}

function ownRowsSql(name: Sql, table: Sql): Sql {
  return Sql`${name} AS NOT MATERIALIZED (SELECT rowid, * FROM main.${table} WHERE account = ?1)`
}
