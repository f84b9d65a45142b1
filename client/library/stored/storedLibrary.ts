import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { hasTable } from '../../database/hasTable'
import { isDamage } from '../../database/noticeDamage'
import type { LibraryFileReader, SqlParams, SqlRow } from '../../database/port'

/** Read access to a library file that is no longer in use. Damaged parts read as if they were missing. */
export type StoredLibrary = Omit<LibraryFileReader, 'close'> & {
  fileName: string
  /** The app was killed before it had created the tables. */
  isUnfinished: boolean
  /** Visits a table's rows in the order they were written, skipping unreadable ones. */
  forEachPart(table: string, visit: (rows: SqlRow[]) => Promise<void> | void): Promise<void>
  /** The tables that couldn't be read completely. */
  damagedTables: Set<string>
}

const ROWS_PER_PART = 100
const MAX_ROWS_PER_PAGE = 500
/** Stop looking for readable rows after a gap this long. No library has more rows. */
const MAX_GAP = 1e9

/**
 * `isDamaged`: the damage is so severe that whole tables may be missing. `hasFactTable`: the table `client_state` exists,
 * so the app had created its tables.
 */
export function storedLibrary(
  file: LibraryFileReader,
  {
    fileName,
    isDamaged,
    hasFactTable,
  }: { fileName: string; isDamaged: boolean; hasFactTable: boolean },
): StoredLibrary {
  const damagedTables = new Set<string>()

  function nullIfDamaged(error: unknown): null {
    const message = error instanceof Error ? error.message : ''
    if (isDamage(message) || (isDamaged && message.includes('no such table'))) return null
    throw error
  }

  /** Null if one of the rows can't be read. */
  async function rowsAfter(rowid: number, table: string, limit: number): Promise<SqlRow[] | null> {
    const sql = Sql`SELECT *, rowid AS row_number FROM ${quoteIdent(table)}
      WHERE rowid > ? ORDER BY rowid LIMIT ?`
    const rows = await file.getAll(sql, [rowid, limit]).catch(nullIfDamaged)
    if (!rows) damagedTables.add(table)
    return rows
  }

  /** Where reading continues after each gap, cached because tables are read several times. Null if no end was found. */
  const gapEnds = new Map<string, number | null>()

  async function rowsBehindDamage(rowid: number, table: string): Promise<SqlRow[]> {
    const gap = `${table} ${rowid}`
    const end = gapEnds.has(gap) ? gapEnds.get(gap) : await findGapEnd(rowid, table)
    gapEnds.set(gap, end ?? null)
    return end == null ? [] : ((await rowsAfter(end, table, 1)) ?? [])
  }

  /** Looks for the next readable row. A damaged page can contain any number of rows, so the steps grow with the gap. */
  async function findGapEnd(rowid: number, table: string): Promise<number | null> {
    let gap = 0
    let step = 1
    while (gap < MAX_GAP) {
      if (!(await rowsAfter(rowid + gap + step, table, 1))) {
        gap += step
        step = gap < MAX_ROWS_PER_PAGE ? 1 + Math.floor(gap / 20) : gap
      } else if (step === 1) return rowid + gap + 1
      else step = 1 // A longer step may have skipped readable rows, so continue in single steps.
    }
    return null
  }

  return {
    fileName,
    typingBackup: file.typingBackup,
    isUnfinished: !hasFactTable && !isDamaged,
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
          (await rowsAfter(rowid, table, ROWS_PER_PART)) ??
          (await rowsAfter(rowid, table, 1)) ??
          (await rowsBehindDamage(rowid, table))
        if (rows.length === 0) return
        await visit(rows)
        let last = rowid
        for (const { row_number } of rows) {
          // Row numbers that don't increase mean that the file has a page in the wrong place.
          if (Number(row_number) <= last) damagedTables.add(table)
          last = Number(row_number)
        }
        rowid = Math.max(rowid + 1, last) // Always move on, or the same rows would be read forever.
      }
    },
  }
}
