import { DatabaseSync } from 'node:sqlite'
import { c } from '@fendles/core/schema/column'
import { defineTable, primaryKeyOf } from '@fendles/core/schema/defineTable'
import { Sql } from '@fendles/core/schema/sql'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import { expect, test } from 'vitest'
import { createIndexSql, createTableSql, ensureLocalTablesStatements } from './statements'
import { putStatementFor, sentKeyOf } from './syncStatements'
import { allTables, localTableList, tableByName } from './tables'

test('every table has one primary key, a unique name and indexes on existing columns', () => {
  const keys = allTables.map(({ columns }) =>
    Object.keys(columns).filter((name) => columns[name]?.spec.primaryKey),
  )
  expect(keys.filter((names) => names.length !== 1)).toEqual([])
  for (const table of syncedTableList) {
    expect(primaryKeyOf(table), table.name).toBe('id')
    expect(table.columns.id?.spec.kind, table.name).toBe('text')
  }
  const names = allTables.flatMap(({ name, indexes }) => [name, ...indexes.map((i) => i.name)])
  expect(new Set(names).size).toBe(names.length)
  for (const { name, columns, indexes } of allTables) {
    const indexed = indexes.flatMap((index) => index.columns)
    expect(Object.keys(columns), name).toEqual(expect.arrayContaining(indexed))
  }
  expect(tableByName('client_state')?.sync).toBeNull()
})

test('creates tables and indexes whose names and defaults contain quotes', () => {
  const odd = defineTable(
    `it's "odd"`,
    {
      id: c.text().primaryKey(),
      'a "b"': c.text().notNull().default("it's"),
      flag: c.boolean().default(true),
      amount: c.real().default(2.5),
      at: c.time().default({ sql: Sql`date('2026-03-01')` }),
    },
    {
      indexes: [
        { name: 'odd "idx"', columns: ['a "b"'], unique: true, where: Sql`\`flag\` IS NOT NULL` },
      ],
    },
  )
  const db = new DatabaseSync(':memory:')
  db.exec(createTableSql(odd))
  for (const index of odd.indexes) db.exec(createIndexSql(odd, index))
  db.exec(`INSERT INTO "it's ""odd""" (id) VALUES ('1')`)
  expect({ ...db.prepare(`SELECT * FROM "it's ""odd"""`).get() }).toEqual({
    id: '1',
    'a "b"': "it's",
    flag: 1,
    amount: 2.5,
    at: '2026-03-01',
  })
  expect(() => db.exec(`INSERT INTO "it's ""odd""" (id) VALUES ('2')`)).toThrow('UNIQUE')
})

test('adds missing device-only tables to an older file, and can run repeatedly', () => {
  const db = new DatabaseSync(':memory:')
  db.exec(
    "CREATE TABLE client_state (name TEXT PRIMARY KEY, value TEXT); INSERT INTO client_state VALUES ('kept', '1')",
  )
  for (const statement of [...ensureLocalTablesStatements(), ...ensureLocalTablesStatements()]) {
    db.exec(statement)
  }
  const tables = db.prepare("SELECT count(*) AS n FROM sqlite_master WHERE type = 'table'").get()
  expect(tables?.n).toBe(localTableList.length)
  expect(db.prepare('SELECT value FROM client_state').get()?.value).toBe('1')
})

test('a column can be filled from a server column with another name', () => {
  const table = {
    ...defineTable('t', { id: c.text().primaryKey(), words: c.text().from('content') }),
    sync: { serverTable: 's', priority: 2 },
  }
  expect(putStatementFor(table).params).toEqual(['Id', { Column: 'content' }])
  expect(() => sentKeyOf('words', c.text().from('Content"').spec)).toThrow(
    'Column words is filled from "Content"", which is not the name of a column the sync file sends.',
  )
})
