import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Sql } from '@fendles/core/schema/sql'
import { prepareDatabase } from '../client/database/prepareDatabase'
import { openLibraryFile } from '../client/database/testLibrary'
import { openTestDevice } from '../server/testDevice'
import { changeNote } from './changeNote'
import { insertRows, type LibrarySize } from './generateLibrary'
import { mediansInTurn } from './mediansInTurn'
import { serverWithLibrary } from './serverWithLibrary'

const full = await syncedLibrary('full')
const inserting = await timeToInsertRows()
report('first download, against inserting its rows', [full.downloadMs, inserting])
const tenth = await syncedLibrary('tenth')
const arriving = await mediansInTurn(100, [full.changeNote, tenth.changeNote])
report('a changed note arriving in a full library, against a tenth of it', arriving)
for (const { close } of [full, tenth]) await close()

async function syncedLibrary(size: LibrarySize) {
  const { server, person } = await serverWithLibrary(size)
  const noteId = await person.note('A note that changes')
  const device = await openTestDevice(server, person, size)
  const started = performance.now()
  device.connect()
  await device.db.powersync.waitForFirstSync()
  return {
    rows: device.rows,
    downloadMs: performance.now() - started,
    /** Changes a note on the server, and waits until the device has received the change. */
    async changeNote(): Promise<void> {
      const arrived = new Promise<void>((resolve) => {
        const stop = device.db.onChange(['items'], () => {
          stop()
          resolve()
        })
      })
      await changeNote(person, noteId)
      await arrived
    },
    async close(): Promise<void> {
      await device.close()
      await server.stop()
    },
  }
}

async function timeToInsertRows(): Promise<number> {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
  const library = openLibraryFile(folder, 'inserted.db')
  await prepareDatabase(library)
  await library.execute(Sql`INSERT INTO client_state (name, value) VALUES ('bulk_write', '1')`)
  const rows = await full.rows()
  const started = performance.now()
  await library.writeTransaction(async (tx) => {
    for (const [table, tableRows] of Object.entries(rows)) await insertRows(tx, table, tableRows)
  })
  const duration = performance.now() - started
  await library.close()
  await rm(folder, { recursive: true })
  return duration
}

function report(what: string, [time = 0, other = 0]: number[]): void {
  console.log(
    `${what}: ${(time / other).toFixed(2)} (${time.toFixed(1)} ms, ${other.toFixed(1)} ms)`,
  )
}
