import { Sql } from '@fendles/core/schema/sql'
import { MAIN_OPS_SQL, MAIN_QUEUE } from '../schema/uploadQueue'
import type { LibraryDatabase, LibraryReader } from './port'

/**
 * Resolves when all operations in the main queue have been sent, or when nothing can be sent right now. With `opIds`,
 * waits only for these operations. Never rejects.
 */
export function waitForQueue(db: LibraryDatabase, opIds?: string[]): Promise<void> {
  const { powersync } = db
  return new Promise((resolve) => {
    const stops: (() => void)[] = []

    async function check() {
      const { connected, uploadError } = powersync.currentStatus
      const waiting = connected && !uploadError && (await queuedCount(db, opIds).catch(() => 0)) > 0
      if (waiting) return
      for (const stop of stops.splice(0)) stop()
      resolve()
    }

    stops.push(
      powersync.registerListener({ statusChanged: () => void check() }),
      db.onChange([MAIN_QUEUE], () => void check()),
    )
    void check()
  })
}

/** Doesn't include the operations of bulk writes, which have a queue of their own. */
async function queuedCount(db: LibraryReader, opIds?: string[]): Promise<number> {
  if (opIds?.length === 0) return 0
  const chosen = opIds ? Sql`WHERE op_id IN (SELECT value FROM json_each(?))` : Sql``
  const row = await db.get<{ n: number }>(
    Sql`SELECT count(*) AS n FROM ${MAIN_OPS_SQL} ${chosen}`,
    opIds ? [JSON.stringify(opIds)] : [],
  )
  return row?.n ?? 0
}
