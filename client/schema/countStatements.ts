type Mark = {
  table: string
  /** Selects the notes, or the fendle, whose counting the row can change. */
  idsOf(row: 'OLD' | 'NEW'): string
  /** Changes of other columns leave all counts as they are. */
  columns: string[]
}

const MARKS: Mark[] = [
  {
    table: 'categories',
    // The fendle that it left has one less in it.
    idsOf: (row) => `SELECT ${row}."id" UNION SELECT coalesce(${row}."parent_id", ${row}."id")`,
    columns: ['parent_id', 'deleted_at'],
  },
  {
    table: 'item_categories',
    idsOf: (row) => `SELECT ${row}."item_id"`,
    columns: ['category_id', 'deleted_at'],
  },
  {
    table: 'items',
    idsOf: (row) => `SELECT ${row}."id"`,
    columns: ['content', 'status', 'parent_item_id', 'updated_at', 'deleted_at'],
  },
  // A note that is nothing but its one task isn't counted.
  {
    table: 'item_entities',
    idsOf: (row) => `SELECT ${row}."item_id"`,
    columns: ['anchor_text', 'deleted_at'],
  },
  {
    table: 'entities',
    idsOf: (row) => `SELECT "item_id" FROM "item_entities" WHERE "entity_id" = ${row}."id"`,
    columns: ['kind', 'deleted_at'],
  },
]

/**
 * Note what has to be counted again. Nothing is noted before the first count, which takes in all that
 * the first download brought: counting along would make that several times slower.
 */
export const FENDLE_COUNT_TRIGGERS = MARKS.flatMap(({ table, idsOf, columns }) => {
  const isCounted = 'EXISTS (SELECT 1 FROM "fendle_counts")'
  const changed = columns.map((column) => `OLD."${column}" IS NOT NEW."${column}"`).join(' OR ')
  const trigger = (event: string, when: string, ids: string) =>
    `CREATE TRIGGER "${table}_uncount_${event}" AFTER ${event.toUpperCase()} ON "${table}" WHEN ${when} BEGIN
  INSERT INTO "uncounted_rows" ("id") SELECT * FROM (${ids}) AS changed WHERE true
    ON CONFLICT DO NOTHING;
END`
  return [
    trigger('insert', isCounted, idsOf('NEW')),
    trigger('update', `(${changed}) AND ${isCounted}`, `${idsOf('OLD')} UNION ${idsOf('NEW')}`),
    trigger('delete', isCounted, idsOf('OLD')),
  ]
})
