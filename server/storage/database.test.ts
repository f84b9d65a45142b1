import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { startServer } from '../startServer'
import { startTestServer } from '../testServer'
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

test('a second server refuses to use the same data while the first is running', async () => {
  const first = await startTestServer()
  const startSecond = () => startServer({ ...first.context.settings, port: 0 })
  await expect(startSecond()).rejects.toThrow('Another server is running with the data')
  await first.restart()
  await first.stop()
})

test('says that a damaged database needs a backup, and not more room', async () => {
  const { context, stop } = await startTestServer()
  const dataFolder = join(context.settings.dataFolder, 'damaged')
  openDatabase(dataFolder).close()
  writeFileSync(join(dataFolder, 'server.db'), 'x'.repeat(16_384))
  const start = startServer({ ...context.settings, dataFolder, port: 0 })
  await expect(start).rejects.toThrow('is damaged. Replace the whole folder with a backup')
  await stop()
})
