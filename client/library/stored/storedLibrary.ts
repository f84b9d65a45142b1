import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { hasTable } from '../../database/hasTable'
import { isDamage } from '../../database/noticeDamage'
import type { ClosedFile, LibraryReader, SqlParams, SqlRow } from '../../database/port'

/** A library file that isn't open any more. What is damaged in it reads as if it weren't there. */
export type StoredLibrary = LibraryReader & {
  fileName: string
  /** The app ended before it had made the tables. */
  isUnfinished: boolean
  /** A table's rows in the order in which they were written, around those that can't be read. */
  forEachPart(table: string, visit: (rows: SqlRow[]) => Promise<void> | void): Promise<void>
  /** The tables of which `forEachPart` had to leave something out. */
  damagedTables: Set<string>
}

const ROWS_A_PART = 100
const PAGE_ROWS_MAX = 500
/** No library has more rows. */
const GAP_MAX = 1e9

/** `isDamaged`: SQLite found so much wrong that it may have lost whole tables. */
export function storedLibrary(
  file: ClosedFile,
  { fileName, isDamaged, hasFacts }: { fileName: string; isDamaged: boolean; hasFacts: boolean },
): StoredLibrary {
  const damagedTables = new Set<string>()

  function nullIfDamaged(error: unknown): null {
    const message = error instanceof Error ? error.message : ''
    if (isDamage(message) || (isDamaged && message.includes('no such table'))) return null
    throw error
  }

  /** Null when one of them can't be read. */
  async function rowsAfter(rowid: number, table: string, limit: number): Promise<SqlRow[] | null> {
    const sql = Sql`SELECT *, rowid AS row_number FROM ${quoteIdent(table)}
      WHERE rowid > ? ORDER BY rowid LIMIT ?`
    const rows = await file.getAll(sql, [rowid, limit]).catch(nullIfDamaged)
    if (!rows) damagedTables.add(table)
    return rows
  }

  /** The place behind each gap, because tables are read several times. Null where nothing follows. */
  const gapEnds = new Map<string, number | null>()

  async function rowsBehindDamage(rowid: number, table: string): Promise<SqlRow[]> {
    const gap = `${table} ${rowid}`
    const end = gapEnds.has(gap) ? gapEnds.get(gap) : await findGapEnd(rowid, table)
    gapEnds.set(gap, end ?? null)
    return end == null ? [] : ((await rowsAfter(end, table, 1)) ?? [])
  }

  /** Nobody knows how many rows a damaged page had. The longer the gap, the longer the steps. */
  async function findGapEnd(rowid: number, table: string): Promise<number | null> {
    let gap = 0
    let step = 1
    while (gap < GAP_MAX) {
      if (!(await rowsAfter(rowid + gap + step, table, 1))) {
        gap += step
        step = gap < PAGE_ROWS_MAX ? 1 + Math.floor(gap / 20) : gap
      } else if (step === 1) return rowid + gap + 1
      else step = 1 // It may have leapt over some.
    }
    return null
  }

  return {
    fileName,
    isUnfinished: !hasFacts && !isDamaged,
    damagedTables,
    getAll: async <Row>(sql: Sql, params?: SqlParams) =>
      (await file.getAll<Row>(sql, params).catch(nullIfDamaged)) ?? [],
    get: <Row>(sql: Sql, params?: SqlParams) => file.get<Row>(sql, params).catch(nullIfDamaged),

    async forEachPart(table, visit) {
      if (!(await hasTable(file, table))) {
        if (isDamaged) damagedTables.add(table)
        return
      }
      let rowid = 0
      for (;;) {
        const rows =
          (await rowsAfter(rowid, table, ROWS_A_PART)) ??
          (await rowsAfter(rowid, table, 1)) ??
          (await rowsBehindDamage(rowid, table))
        if (rows.length === 0) return
        await visit(rows)
        let last = rowid
        for (const { row_number } of rows) {
          // A page stands where another one should.
          if (Number(row_number) <= last) damagedTables.add(table)
          last = Number(row_number)
        }
        rowid = Math.max(rowid + 1, last) // Or its rows would come again for ever.
      }
    },
  }
}
