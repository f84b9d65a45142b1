import { expect, test } from 'vitest'
import { joinSql, quoteIdent, quoteText, Sql } from './sql'

test('builds SQL from numbers, names, texts and other pieces', () => {
  const conditions = [Sql`kind = ${quoteText("Nora's")}`, Sql`${quoteIdent('odd "name"')} > ${2}`]
  expect(Sql`SELECT 1\nWHERE ${joinSql(conditions, ' AND ')}`).toBe(
    `SELECT 1\nWHERE kind = 'Nora''s' AND "odd ""name""" > 2`,
  )
})

test('doesn’t accept plain strings as SQL', () => {
  const typed: string = "'; DROP TABLE items; --"
  // @ts-expect-error Text from people belongs in a parameter.
  Sql`SELECT * FROM items WHERE title = ${typed}`
  // @ts-expect-error
  joinSql([Sql`deleted_at IS NULL`, typed], ' AND ')
  // @ts-expect-error
  const statement: Sql = `SELECT * FROM items WHERE title = '${typed}'`
  expect(statement).toContain(typed)
})
