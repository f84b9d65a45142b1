import { sixDigitTime } from '@fendles/core/dates/rowTime'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { Column } from '@fendles/core/schema/column'
import type { Table } from '@fendles/core/schema/defineTable'
import { noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { attachments, imports, note_looks, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import * as sharingTables from '@fendles/core/schema/sharingTables'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { SqlRow } from '../../database/port'
import type { WriteContext } from '../../writes/runWrite'
import { showOlderRows } from '../stored/olderRows'
import { forEachPage, jsonText, type OlderFile } from './olderLibrary'
import { isRowOf, type Owner } from './olderOwner'

/** Not migrated, because the server's rows contain more than the older ones. */
const DOWNLOADED: Table[] = [attachments, imports, note_looks, ...Object.values(sharingTables)]

/** Rows that link two others had no id of their own. These columns make up their id. */
const LINKED_BY = new Map([
  [noteFilings.name, ['item_id', 'category_id']],
  [thingLinks.name, ['item_id', 'entity_id']],
  [thingFilings.name, ['entity_id', 'category_id']],
])

type Wanted = (table: string, id: string) => boolean

/**
 * Shows the older library's rows until the server's rows replace them. Returns the number of unusable rows by table.
 */
export async function migrateRows(
  ctx: WriteContext,
  file: OlderFile,
  { owner, isWanted }: { owner: Owner; isWanted: Wanted },
): Promise<Record<string, number>> {
  const unusableByTable: Record<string, number> = {}
  // A bulk write doesn't upload the rows. The operations that created them are migrated separately.
  await ctx.bulk(async () => {
    for (const table of syncedTableList) {
      if (DOWNLOADED.includes(table)) continue
      await forEachPage(file, { table: table.name }, async (page) => {
        const live = page.filter((row) => isRowOf(owner, row) && (row.deleted_at ?? null) === null)
        const rows = live
          .map((row) => migratedRow(table, row, ctx.userId))
          .filter((row) => row.id !== null)
        const unusable = live.length - rows.length
        if (unusable > 0)
          unusableByTable[table.name] = (unusableByTable[table.name] ?? 0) + unusable

        const wanted = rows.filter(({ id }) => isWanted(table.name, String(id)))
        await showOlderRows(ctx.tx, table, wanted)
      })
    }
  })
  return unusableByTable
}

function migratedRow(table: Table, older: SqlRow, userId: AccountId): SqlRow {
  const columns = Object.entries(table.columns).filter(([name]) => name in older)
  const row = Object.fromEntries(
    columns.map(([name, column]) => [name, migratedValue(column, older[name] ?? null)]),
  )
  if ('user_id' in table.columns) row.user_id = userId
  return { ...row, id: idOf(table, older) }
}

function migratedValue({ spec }: Column, value: SqlValue): SqlValue {
  if (value === null) return null
  if (spec.kind === 'time') return sixDigitTime(String(value))
  if (spec.kind === 'boolean') return Number(value) === 1 ? 1 : 0
  return spec.kind === 'json' ? jsonText(value) : value
}

function idOf({ name }: Table, row: SqlRow): string | null {
  const [first, second] = (LINKED_BY.get(name) ?? ['id']).map((column) => row[column] ?? '')
  if (first === '' || second === '') return null
  return second === undefined ? String(first) : pairId(String(first), String(second))
}
