import { Sql } from '@fendles/core/schema/sql'
import { NAMED_ROWS } from '@fendles/core/search/namesOnNotes'
import { TOKENIZER_SQL, withPlainLettersSql } from './searchIndexStatements'

/** The full-text index of the names in a table. */
export const namesIndexSql = (table: Sql) => Sql`${table}_fts_names`

const INDEXES = NAMED_ROWS.map(({ table, isShown, names }) => {
  const index = namesIndexSql(table)
  const add = (row: Sql) => Sql`INSERT INTO ${index}(rowid, names)
    SELECT ${row}.rowid, ${withPlainLettersSql(names(row))}`
  const remove = Sql`DELETE FROM ${index} WHERE rowid = OLD.rowid`
  return {
    drop: [
      ...[Sql`ai`, Sql`au`, Sql`ad`].map((event) => Sql`DROP TRIGGER IF EXISTS ${index}_${event}`),
      Sql`DROP TABLE IF EXISTS ${index}_vocab`,
      Sql`DROP TABLE IF EXISTS ${index}`,
    ],
    create: [
      Sql`CREATE VIRTUAL TABLE ${index} USING fts5(names, ${TOKENIZER_SQL})`,
      Sql`CREATE VIRTUAL TABLE ${index}_vocab USING fts5vocab(${index}, 'row')`,
      // Removes deleted names from the file at once. There are few, so this takes no time.
      Sql`INSERT INTO ${index}(${index}, rank) VALUES ('secure-delete', 1)`,
      Sql`${add(table)} FROM ${table} WHERE ${isShown(table)}`,
      Sql`CREATE TRIGGER ${index}_ai AFTER INSERT ON ${table} WHEN ${isShown(Sql`NEW`)} BEGIN
        ${add(Sql`NEW`)};
      END`,
      Sql`CREATE TRIGGER ${index}_au AFTER UPDATE ON ${table}
      WHEN (${isShown(Sql`OLD`)}) OR (${isShown(Sql`NEW`)}) BEGIN
        ${remove};
        ${add(Sql`NEW`)} WHERE ${isShown(Sql`NEW`)};
      END`,
      Sql`CREATE TRIGGER ${index}_ad AFTER DELETE ON ${table} WHEN ${isShown(Sql`OLD`)} BEGIN
        ${remove};
      END`,
    ],
  }
})

export const NAMES_INDEX_DROP_STATEMENTS = INDEXES.flatMap(({ drop }) => drop)
export const NAMES_INDEX_STATEMENTS = INDEXES.flatMap(({ create }) => create)
