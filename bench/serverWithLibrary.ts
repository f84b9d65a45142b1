import { join } from 'node:path'
import { quoteIdent } from '../core/schema/quoteIdent'
import { syncedTableList } from '../core/schema/syncedTables'
import type { Settings } from '../server/settings'
import { startTestServer, type TestPerson, type TestServer } from '../server/testServer'
import { generatedLibrary, LIBRARY_FILE, type LibrarySize } from './generateLibrary'

/** A server on which Anna has a generated library. */
export async function serverWithLibrary(
  size: LibrarySize,
  settings?: Partial<Settings>,
): Promise<{ server: TestServer; person: TestPerson }> {
  const file = join(await generatedLibrary(size), LIBRARY_FILE)
  const server = await startTestServer(settings)
  const person = await server.person('anna')
  const { db } = server.context
  db.exec(`ATTACH '${file}' AS library; BEGIN`)
  for (const { name, columns } of syncedTableList) {
    const names = Object.keys(columns).map(quoteIdent).join(', ')
    const table = quoteIdent(name)
    db.prepare(`INSERT INTO main.${table} ("account", ${names})
      SELECT ?, ${names} FROM library.${table}`).run(person.userId)
  }
  db.exec('COMMIT; DETACH library')
  return { server, person }
}
