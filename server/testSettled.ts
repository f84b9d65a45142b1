import { setTimeout } from 'node:timers/promises'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { TestAccount } from './operations/testAccount'
import type { TestServer } from './testServer'

/** Waits until the server has finished everything that follows from a change to a note. */
export async function settled(server: TestServer, account: TestAccount): Promise<void> {
  const { db } = server.context
  const columns = [Sql`row`, Sql`tasks`, Sql`reading`, Sql`download`].map(
    (what) => Sql`${what}_behind_since`,
  )
  const tables = ['note_term_changes', 'related_changes', 'note_word_changes']
  const count = (table: string, condition: Sql) =>
    Number(
      db
        .prepare(
          Sql`SELECT count(*) AS n FROM ${quoteIdent(table)} WHERE account = ? AND (${condition})`,
        )
        .get(account.userId)?.n,
    )
  const isBehind = joinSql(
    columns.map((column) => Sql`${column} IS NOT NULL`),
    ' OR ',
  )
  const isRecent = joinSql(
    columns.map((column) => Sql`${column} > '2000'`),
    ' OR ',
  )
  const makeOld = columns.map((column) => Sql`${column} = iif(${column} IS NULL, NULL, '2000')`)
  while (
    count('note_documents', isBehind) > 0 ||
    count('jobs', Sql`kind <> 'wait_for_night'`) > 0 ||
    tables.some((table) => count(table, Sql`TRUE`) > 0)
  ) {
    // Makes all notes look as if nobody had edited them for a long time, so that the server doesn't wait any longer.
    db.prepare(Sql`UPDATE note_documents SET ${joinSql(makeOld)} WHERE ${isRecent}`).run()
    await setTimeout(100)
  }
}
