import { join } from 'node:path'
import type { DatabaseSync } from 'node:sqlite'
import { joinSql, quoteIdent } from '@fendles/core/schema/sql'
import type { AccountId } from '../core/ids/recordId'
import { syncedTableList } from '../core/schema/syncedTables'
import { openTestAccount, type TestAccount } from '../server/operations/testAccount'
import type { Settings } from '../server/settings'
import { startTestServer, type TestServer } from '../server/testServer'
import { generatedLibrary, LIBRARY_FILE, type LibrarySize } from './generateLibrary'

export async function serverWithLibrary(
  size: LibrarySize,
  settings?: Partial<Settings>,
): Promise<{ server: TestServer; person: TestAccount }> {
  const server = await startTestServer(settings)
  const person = await openTestAccount(server, 'anna')
  await insertLibrary(server.context.db, person.userId, size)
  return { server, person }
}

export async function insertLibrary(
  db: DatabaseSync,
  account: AccountId,
  size: LibrarySize,
): Promise<void> {
  const file = join(await generatedLibrary(size), LIBRARY_FILE)
  db.exec(`ATTACH '${file}' AS library; BEGIN`)
  for (const { name, columns } of syncedTableList) {
    const names = joinSql(Object.keys(columns).map(quoteIdent))
    const table = quoteIdent(name)
    db.prepare(`INSERT INTO main.${table} ("account", ${names})
      SELECT ?, ${names} FROM library.${table}`).run(account)
  }
  db.exec('COMMIT; DETACH library')
}
