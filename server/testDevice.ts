import { join } from 'node:path'
import type { LibraryDatabase, SqlRow } from '@fendles/client/database/port'
import { prepareDatabase } from '@fendles/client/database/prepareDatabase'
import { openLibraryFile } from '@fendles/client/database/testLibrary'
import type { OriginalId } from '@fendles/client/files/createOriginalDownloader'
import { createFileProgress } from '@fendles/client/files/fileProgress'
import { testFiles } from '@fendles/client/files/testFiles'
import { type RunningSession, startSession } from '@fendles/client/library/startSession'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import type { Api } from '@fendles/client/sync/api'
import { createFetchTokenApi, withTokenTimeLimit } from '@fendles/client/sync/syncTokens'
import { runWrite, type Write } from '@fendles/client/writes/runWrite'
import type { NoteId } from '@fendles/core/ids/recordId'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { TestPerson, TestServer } from './testServer'

export type TestDevice = Awaited<ReturnType<typeof openTestDevice>>

/** Opens a phone of this person: a real library that syncs with the server. */
export async function openTestDevice(
  server: Pick<TestServer, 'folder' | 'url'>,
  person: Pick<TestPerson, 'userId' | 'getHeaders'> & Pick<Api, 'fetch'>,
  name: string,
) {
  // The sync engine can't sync two libraries with the same file name in one process, even in different folders.
  const db = openLibraryFile(server.folder, `${name}.db`)
  await prepareDatabase(db)
  const { userId, ...network } = person
  const api = { baseUrl: server.url, ...network }
  const files = testFiles(join(server.folder, name))
  let session: RunningSession | null = null
  const stop = async () => {
    await session?.stop()
    session = null
  }
  return {
    userId,
    db,
    files,
    write: <Args extends unknown[], Result>(write: Write<Args, Result>, ...args: Args) =>
      runWrite(db, write, args, { userId }),
    connect() {
      session = startSession({
        userId,
        db,
        api,
        files,
        uploads: createFileProgress(),
        downloads: createFileProgress(),
        tokens: withTokenTimeLimit(createFetchTokenApi(api)),
        network: { isOnline: () => true, subscribe: () => () => {} },
        status: { set: () => {} },
        retryDelayMs: 50,
        onError: () => {},
      })
    },
    disconnect: stop,
    openNoteText(noteId: NoteId) {
      if (session) return session.openNoteText(noteId)
      throw new Error('Connect the device first.')
    },
    async downloadOriginal(original: OriginalId): Promise<string> {
      if (session) return session.downloadOriginal(original)
      throw new Error('Connect the device first.')
    },
    unsent: () => db.getAll(Sql`SELECT id FROM ${MAIN_QUEUE_SQL}`),
    rows: () => rowsOf(db),
    async close() {
      await stop()
      await db.close()
    },
  }
}

/** The rows of all synced tables except `note_doc_downloads`, whose rows arrive much later. */
export async function rowsOf(db: LibraryDatabase) {
  const tables: Record<string, SqlRow[]> = {}
  for (const { name } of syncedTableList.filter((table) => table !== note_doc_downloads)) {
    tables[name] = await db.getAll(Sql`SELECT * FROM ${quoteIdent(name)} ORDER BY "id"`)
  }
  return tables
}
