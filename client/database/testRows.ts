import type { Table } from '@fendles/core/schema/defineTable'
import type { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import type { notes } from '@fendles/core/schema/notes'
import type { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import type { things } from '@fendles/core/schema/things'
import type { files_to_send } from '../schema/deviceTables'
import { runWrite } from '../writes/runWrite'
import type { LibraryDatabase } from './port'
import { TEST_USER } from './testLibrary'

// Complete rows for tests that only care about a few columns.

const TIME = '2026-01-01T10:00:00.000000Z'

export const rowTimes = { created_at: TIME, updated_at: TIME }
export const GONE = { deleted_at: '2026-02-01T00:00:00.000000Z' }

/** A new row whose ids can be any text, so that tests can use readable names. */
type TestRow<T extends Table> = {
  [Name in keyof NewRow<T>]: WithAnyText<NewRow<T>[Name]>
}

type WithAnyText<Value> = Value extends string ? string : Value

type Given<T extends Table> = Partial<TestRow<T>> & { id: string }

export function noteRow(row: Given<typeof notes>): NewRow<typeof notes> {
  return {
    user_id: TEST_USER,
    content: row.id,
    source: 'text',
    client_updated_at: TIME,
    ...rowTimes,
    ...row,
  } as NewRow<typeof notes>
}

export function thingRow(row: Given<typeof things>): NewRow<typeof things> {
  return { name: row.id, kind: 'task', normalized_name: row.id, ...rowTimes, ...row } as NewRow<
    typeof things
  >
}

export function fendleRow(row: Given<typeof fendles>): NewRow<typeof fendles> {
  return { user_id: TEST_USER, name: row.id, ...rowTimes, ...row } as NewRow<typeof fendles>
}

/** Puts a note on a fendle. */
export function filingRow(
  item_id: string,
  category_id: string,
  row: Partial<TestRow<typeof noteFilings>> = {},
): NewRow<typeof noteFilings> {
  return { id: pairId(item_id, category_id), item_id, category_id, ...rowTimes, ...row } as NewRow<
    typeof noteFilings
  >
}

export function thingFilingRow(
  entity_id: string,
  category_id: string,
  row: Partial<TestRow<typeof thingFilings>> = {},
): NewRow<typeof thingFilings> {
  return {
    id: pairId(entity_id, category_id),
    entity_id,
    category_id,
    ...rowTimes,
    ...row,
  } as NewRow<typeof thingFilings>
}

export function linkRow(
  item_id: string,
  entity_id: string,
  row: Partial<TestRow<typeof thingLinks>> = {},
): NewRow<typeof thingLinks> {
  return { id: pairId(item_id, entity_id), item_id, entity_id, ...rowTimes, ...row } as NewRow<
    typeof thingLinks
  >
}

export function waitingFileRow(
  row: Given<typeof files_to_send> & { item_id: string },
): NewRow<typeof files_to_send> {
  const photo = { belongs_to: 'attachment', kind: 'image', mime: 'image/jpeg', byte_size: 1 }
  return { ...photo, ...rowTimes, ...row } as NewRow<typeof files_to_send>
}

/** Adds rows without queuing them for the server, as if they had been downloaded. */
export function addRows<T extends Table>(
  db: LibraryDatabase,
  table: T,
  rows: TestRow<T>[],
): Promise<void> {
  return runWrite(
    db,
    (ctx) =>
      ctx.bulk(async () => {
        for (const row of rows) await ctx.insert(table, row as NewRow<T>)
      }),
    [],
  )
}
