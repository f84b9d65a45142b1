import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { makeRead } from './makeRead'

test('a read without parameters has an empty list of parameters', () => {
  expect(makeRead(Sql`SELECT 1`)).toEqual({ sql: 'SELECT 1', params: [] })
})
