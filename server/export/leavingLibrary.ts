import type { Table } from '@fendles/core/schema/defineTable'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { nextTurn } from '../jobs/nextTurn'
import type { NoteWriter } from '../notes/actions/exportedApart'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

/** A library that somebody takes with them. */
export type LeavingLibrary = Pick<ServerContext, 'files' | 'settings'> & {
  rows: AccountRows
  /** The person's, as times are theirs. */
  zone: string
  /** Throws once the person has signed out on the device that asked. */
  checkSession(): void
  write: NoteWriter
  /** Says of each file that isn't there where it would lie. */
  missing: string[]
}

const MAX_PAGE_ROWS = 50
/** In characters. Notes can hold megabytes each. */
const MAX_PAGE_LENGTH = 100_000

type Wanted<T extends Table, Name extends keyof T['columns']> = {
  columns: readonly Name[]
  /** The one that takes most of the room. */
  longest: Name
}

/** The live rows of a table in the order of their ids, as many at a time as keep nobody waiting. */
export async function* inPages<T extends Table, Name extends keyof T['columns'] & string>(
  { rows: { db, account }, checkSession }: LeavingLibrary,
  table: T,
  { columns, longest }: Wanted<T, Name>,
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
      length += String(row[longest]).length
      if (page.length === MAX_PAGE_ROWS || length > MAX_PAGE_LENGTH) break
    }
    if (page.length === 0) return
    last = String(page.at(-1)?.id)
    yield page as Pick<StoredRow<T>, Name>[]
  }
}
