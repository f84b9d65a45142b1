import type { LibraryDatabase, SqlRow } from '@fendles/client/database/port'
import { prepareDatabase } from '@fendles/client/database/prepareDatabase'
import { openLibraryFile } from '@fendles/client/database/testLibrary'
import { OPS_TABLE } from '@fendles/client/schema/syncStatements'
import { syncedTableList } from '@fendles/client/schema/tables'
import { runWrite, type Write } from '@fendles/client/writes/runWrite'
import { SYNC_PUSH_MAX_OPS } from '@fendles/core/ids/limits'
import { paths } from '@fendles/core/wire/paths'
import type { CommonPowerSyncDatabase } from '@powersync/common'
import type { TestPerson, TestServer } from './testServer'

export type TestDevice = Awaited<ReturnType<typeof openTestDevice>>

/** A phone of that person: a real library that sends its changes and follows the server. */
export async function openTestDevice(server: TestServer, person: TestPerson, name: string) {
  // The engine lets only one library of a file name sync in a process, whatever its folder.
  const db = openLibraryFile(server.folder, `${name}.db`)
  await prepareDatabase(db)
  return {
    db,
    write: <Args extends unknown[], Result>(write: Write<Args, Result>, ...args: Args) =>
      runWrite(db, write, args, { userId: person.userId }),
    connect: () =>
      db.powersync.connect(
        {
          fetchCredentials: async () =>
            (await person.ask(paths.sync.token, { method: 'POST', body: {} })).json(),
          uploadData: (powersync) => upload(powersync, person),
        },
        { retryDelayMs: 50 },
      ),
    disconnect: () => db.powersync.disconnect(),
    /** All rows of the library, by table. */
    rows: () => rowsOf(db),
    close: () => db.close(),
  }
}

async function upload(db: CommonPowerSyncDatabase, person: TestPerson): Promise<void> {
  const batch = await db.getCrudBatch(SYNC_PUSH_MAX_OPS)
  if (!batch) return
  const ops = batch.crud.flatMap(({ table, id, opData }) =>
    table === OPS_TABLE && opData
      ? [
          {
            opId: id,
            entity: opData.entity,
            entityId: opData.entity_id,
            op: opData.op,
            payload: JSON.parse(opData.payload),
            clientUpdatedAt: opData.client_updated_at,
          },
        ]
      : [],
  )
  const answer = await person.ask(paths.sync.push, { method: 'POST', body: { ops } })
  if (!answer.ok) throw new Error(`The push failed with ${answer.status}.`)
  await batch.complete()
}

async function rowsOf(db: LibraryDatabase) {
  const tables: Record<string, SqlRow[]> = {}
  for (const { name } of syncedTableList) {
    tables[name] = await db.getAll(`SELECT * FROM "${name}" ORDER BY "id"`)
  }
  return tables
}
