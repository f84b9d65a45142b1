import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'

type CountedTable = {
  table: string
  /** Selects the ids of the notes or fendles to count again when this row changes. */
  idsOf(row: Sql): Sql
  /** The columns that affect the counts. */
  columns: string[]
}

const COUNTED_TABLES: CountedTable[] = [
  {
    table: 'categories',
    // The parent's count includes the notes of this fendle, so it changes too.
    idsOf: (row) => Sql`SELECT ${row}."id" UNION SELECT coalesce(${row}."parent_id", ${row}."id")`,
    columns: ['parent_id', 'deleted_at'],
  },
  {
    table: 'item_categories',
    idsOf: (row) => Sql`SELECT ${row}."item_id"`,
    columns: ['category_id', 'deleted_at'],
  },
  {
    table: 'items',
    idsOf: (row) => Sql`SELECT ${row}."id"`,
    columns: ['content', 'status', 'parent_item_id', 'updated_at', 'deleted_at'],
  },
  // Notes that consist only of a task aren't counted. These two tables determine which notes those are.
  {
    table: 'item_entities',
    idsOf: (row) => Sql`SELECT ${row}."item_id"`,
    columns: ['anchor_text', 'deleted_at'],
  },
  {
    table: 'entities',
    idsOf: (row) => Sql`SELECT "item_id" FROM "item_entities" WHERE "entity_id" = ${row}."id"`,
    columns: ['kind', 'deleted_at'],
  },
]

/**
 * Triggers that record which rows have to be counted again. They do nothing before the first count, which runs
 * after the first download: recording every downloaded row would make the download several times slower.
 */
export const FENDLE_COUNT_TRIGGERS = COUNTED_TABLES.flatMap(({ table, idsOf, columns }) => {
  const isCounted = Sql`EXISTS (SELECT 1 FROM "fendle_counts")`
  const changes = columns.map(quoteIdent).map((column) => Sql`OLD.${column} IS NOT NEW.${column}`)
  const trigger = (event: Sql, when: Sql, ids: Sql) =>
    Sql`CREATE TRIGGER ${quoteIdent(`${table}_uncount_${event.toLowerCase()}`)} AFTER ${event} ON ${quoteIdent(table)} WHEN ${when} BEGIN
  INSERT INTO "uncounted_rows" ("id") SELECT * FROM (${ids}) AS changed WHERE true
    ON CONFLICT DO NOTHING;
END`
  return [
    trigger(Sql`INSERT`, isCounted, idsOf(Sql`NEW`)),
    trigger(
      Sql`UPDATE`,
      Sql`(${joinSql(changes, ' OR ')}) AND ${isCounted}`,
      Sql`${idsOf(Sql`OLD`)} UNION ${idsOf(Sql`NEW`)}`,
    ),
    trigger(Sql`DELETE`, isCounted, idsOf(Sql`OLD`)),
  ]
})
