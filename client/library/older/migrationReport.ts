import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import { libraryFactRead } from '../../reads/libraryFactReads'
import { type Read, readOnce } from '../../reads/makeRead'
import type { WriteContext } from '../../writes/runWrite'
import { OLDER_LIBRARY_NAME } from './olderLibrary'

const REPORT = `carry-report:${OLDER_LIBRARY_NAME}`

const reportSchema = z.object({
  isUnreadable: z.boolean(),
  filesLeftBehind: z.array(z.string()),
  /** For each table, the number of rows that couldn't be migrated completely. */
  rowsRefused: z.record(z.string(), z.number()),
})

/** What couldn't be migrated from the older library. */
export type MigrationReport = z.infer<typeof reportSchema>

export const NOTHING_LEFT_BEHIND: MigrationReport = {
  isUnreadable: false,
  filesLeftBehind: [],
  rowsRefused: {},
}

export function migrationReportRead(): Read<{ value: string }> {
  return libraryFactRead(REPORT)
}

export function migrationReportOf(rows: readonly { value: string }[]): MigrationReport {
  return reportSchema.catch(NOTHING_LEFT_BEHIND).parse(parsedJson(rows[0]?.value))
}

export async function readMigrationReport(db: LibraryReader): Promise<MigrationReport> {
  return migrationReportOf(await readOnce(db, migrationReportRead()))
}

export function writeMigrationReport({ tx }: WriteContext, report: MigrationReport): Promise<void> {
  return writeLibraryFact(tx, REPORT, JSON.stringify(report))
}

export function countLeftBehind({ filesLeftBehind, rowsRefused }: MigrationReport): number {
  return Object.values(rowsRefused).reduce((sum, rows) => sum + rows, filesLeftBehind.length)
}
