import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openDatabase, transaction } from './database'

test('a transaction fails on a full disk, and the next one works', () => {
  const folder = mkdtempSync(join(tmpdir(), 'fendles-full-'))
  const db = openDatabase(folder)
  db.exec(Sql`CREATE TABLE texts (text TEXT); PRAGMA max_page_count = 5`)
  const add = (text: string) => db.prepare(Sql`INSERT INTO texts VALUES (?)`).run(text)
  const addMuch = () => add('x'.repeat(100_000))
  expect(() => transaction(db, addMuch)).toThrow('database or disk is full')
  expect(() => transaction(db, () => transaction(db, addMuch))).toThrow('database or disk is full')
  transaction(db, () => add('short'))
  expect(db.prepare(Sql`SELECT text FROM texts`).all()).toEqual([{ text: 'short' }])
  db.close()
  rmSync(folder, { recursive: true })
})
