import { countUnsent } from '@fendles/client/library/unsentWork'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { expect } from 'vitest'
import { bucketsOf } from './sync/buckets'
import type { Checkpoint } from './sync/syncLog'
import type { TestDevice } from './testDevice'
import type { TestServer } from './testServer'

/**
 * Waits until a person's connected devices have sent everything, show everything that the server
 * had by then, and have the same rows. Comparing rows isn't enough, because all devices may still
 * lack the same change.
 */
export async function waitForSync(
  server: Pick<TestServer, 'context'>,
  ...devices: TestDevice[]
): Promise<void> {
  for (const { db, unsent } of devices) {
    const waiting = async () => (await unsent()).length + (await countUnsent(db)).sendable
    await expect.poll(waiting).toBe(0)
  }
  for (const device of devices) {
    const { userId } = device
    const checkpoint = server.context.log.checkpoint(userId, '', bucketsOf(userId))
    // Devices aren't notified of rows that a test has written directly into the server's tables.
    server.context.wakeUps.wake(userId)
    await expect.poll(() => hasReached(device, checkpoint)).toBe(true)
  }
  const differentRows = async () =>
    new Set(await Promise.all(devices.map(async ({ rows }) => JSON.stringify(await rows())))).size
  await expect.poll(differentRows).toBe(1)
}

/** Like `waitForSync`, but also waits for the texts and tasks that the server updates a few seconds after an edit. */
export async function waitForFollowUp(
  server: Pick<TestServer, 'context'>,
  ...devices: TestDevice[]
): Promise<void> {
  await waitForSync(server, ...devices)
  const isBehind = Sql`row_behind_since IS NOT NULL OR tasks_behind_since IS NOT NULL`
  const behind = () =>
    server.context.db.prepare(Sql`SELECT id FROM note_documents WHERE ${isBehind}`).all()
  await expect.poll(behind).toEqual([])
  await waitForSync(server, ...devices)
}

/**
 * Whether the device shows all rows of a checkpoint, including the server's answer to the device's own last changes.
 */
async function hasReached({ db }: TestDevice, checkpoint: Checkpoint): Promise<boolean> {
  const requestId = (name: string) =>
    Sql`ifnull((SELECT CAST(value AS INTEGER) FROM ps_kv WHERE key = ${quoteText(name)}), 0)`
  const missing = await db.get(
    Sql`SELECT 1 FROM json_each(?) WHERE value ->> 'bucket' NOT IN
      (SELECT name FROM ps_buckets WHERE last_applied_op >= ?)
    UNION ALL SELECT 1 WHERE ${requestId('target_checkpoint_request_id')} >
      ${requestId('last_applied_checkpoint_request_id')}`,
    [JSON.stringify(checkpoint.buckets), checkpoint.lastOpId],
  )
  return missing === null
}
