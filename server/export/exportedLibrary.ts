import type { Table } from '@fendles/core/schema/defineTable'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { nextTurn } from '../jobs/nextTurn'
import type { NoteWriter } from '../notes/actions/exportInThread'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

export type ExportedLibrary = Pick<ServerContext, 'files' | 'settings'> & {
  rows: AccountRows
  /** The person's time zone, used for times without one. */
  zone: string
  /** Throws once the session that requested the export has ended. */
  checkSession(): void
  write: NoteWriter
  /** Collects the archive paths of files that aren't on the server. */
  missingFiles: string[]
}

const MAX_PAGE_ROWS = 50
/** A page also ends when it has this many characters, because a single note or name can contain megabytes. */
const MAX_PAGE_LENGTH = 100_000

/** Ordered by id. Lets other requests run before each page. */
export async function* readInPages<T extends Table, Name extends keyof T['columns'] & string>(
  { rows: { db, account }, checkSession }: ExportedLibrary,
  table: T,
  columns: readonly Name[],
): AsyncGenerator<Pick<StoredRow<T>, Name>[]> {
  const sql = Sql`SELECT ${joinSql(columns.map(quoteIdent))} FROM ${quoteIdent(table.name)}
    WHERE "account" = ? AND "id" > ? AND "deleted_at" IS NULL ORDER BY "id"`
  let last = ''
  for (;;) {
    await nextTurn()
    checkSession()
    let length = 0
    const page = []
    for (const row of prepared(db, sql).iterate(account, last)) {
      page.push(row)
      for (const value of Object.values(row)) if (typeof value === 'string') length += value.length
      if (page.length === MAX_PAGE_ROWS || length > MAX_PAGE_LENGTH) break
    }
    if (page.length === 0) return
    last = String(page.at(-1)?.id)
    yield page as Pick<StoredRow<T>, Name>[]
  }
}
