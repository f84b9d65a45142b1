import { randomInt } from 'node:crypto'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { Database } from '../storage/database'
import { accountOfBucket } from './buckets'
import { createSentRows } from './sentRows'

// Limits for one line of the sync stream. Writing a line blocks other requests, and the line stays in memory until the
// device has read it.
const MAX_OPS_PER_LINE = 200
const MAX_CHARACTERS_PER_LINE = 100_000

/**
 * What devices download, as the sync engine's protocol expects it: each bucket is an ordered list of operations on
 * rows. Only the latest operation on each row is kept, so a device that was offline for years loads each row once.
 * Values aren't copied into the log. They are read from the row itself when a device syncs.
 */
const STATEMENTS = Sql`
  CREATE TABLE IF NOT EXISTS sync_log_buckets (
    bucket TEXT PRIMARY KEY, priority INTEGER NOT NULL,
    count INTEGER NOT NULL, last_op_id INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE IF NOT EXISTS sync_log (
    op_id INTEGER PRIMARY KEY AUTOINCREMENT, bucket TEXT NOT NULL, priority INTEGER NOT NULL,
    op TEXT NOT NULL, object_type TEXT NOT NULL, object_id TEXT NOT NULL, data TEXT
  ) STRICT;
  CREATE INDEX IF NOT EXISTS sync_log_by_bucket ON sync_log (bucket, op_id);
  CREATE INDEX IF NOT EXISTS sync_log_by_row ON sync_log (bucket, object_type, object_id);
  CREATE TRIGGER IF NOT EXISTS sync_log_added AFTER INSERT ON sync_log BEGIN
    DELETE FROM sync_log WHERE bucket = NEW.bucket AND object_type = NEW.object_type
      AND object_id = NEW.object_id AND op_id < NEW.op_id;
    INSERT INTO sync_log_buckets VALUES (NEW.bucket, NEW.priority, 1, NEW.op_id)
      ON CONFLICT (bucket) DO UPDATE SET
        count = count + 1 - changes(), last_op_id = excluded.last_op_id;
  END;
  CREATE TABLE IF NOT EXISTS sync_log_starts (
    after_op_id INTEGER PRIMARY KEY, mark INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE IF NOT EXISTS sync_write_checkpoints (
    user_id TEXT NOT NULL, client_id TEXT NOT NULL, number INTEGER NOT NULL,
    PRIMARY KEY (user_id, client_id)
  ) STRICT;
`

const CHECKSUM_RANGE = 2 ** 32

type Bucket = {
  bucket: string
  priority: number
  /** How many operations a new device has to download. */
  count: number
}

export type Checkpoint = {
  /** The device's position in every bucket after this checkpoint. */
  lastOpId: number
  /** Calculated from `lastOpId`, so it is the same for every bucket. */
  checksum: number
  writeCheckpoint: number
  buckets: Bucket[]
}

export type SyncOp = {
  op_id: number
  /** MOVE doesn't change a row. It only moves a device to the end of a checkpoint. */
  op: 'PUT' | 'REMOVE' | 'MOVE'
  object_type?: string
  object_id?: string
  checksum: number
  data: string | null
}

export type SyncLog = ReturnType<typeof createSyncLog>

// Not read from `sync_log`, because the last operation may have been removed with its account.
const LAST_OP_SQL = Sql`SELECT coalesce((SELECT seq FROM sqlite_sequence WHERE name = 'sync_log'), 0) AS id`

export function createSyncLog(db: Database) {
  db.exec(STATEMENTS)
  const checksumAt = createChecksums(db)
  const sentRow = createSentRows(db)
  const bucketsOf = db.prepare(Sql`
    SELECT bucket, priority, count, last_op_id FROM sync_log_buckets
    WHERE bucket IN (SELECT value FROM json_each(?)) ORDER BY priority, bucket`)
  const between = Sql`FROM sync_log WHERE bucket = ? AND op_id > ? AND op_id <= ?`
  const countAfter = db.prepare(Sql`SELECT count(*) AS count ${between}`)
  const opsAfter = db.prepare(Sql`
    SELECT op_id, op, object_type, object_id, data ${between} ORDER BY op_id`)
  const writeCheckpoint = db.prepare(
    Sql`SELECT number FROM sync_write_checkpoints WHERE user_id = ? AND client_id = ?`,
  )
  const nextWriteCheckpoint = db.prepare(Sql`
    INSERT INTO sync_write_checkpoints VALUES (?, ?, ?)
    ON CONFLICT DO UPDATE SET number = max(number + 1, excluded.number) RETURNING number`)
  // Write checkpoints are times. If they only counted up, they would start again from a lower number after a restore
  // from a backup, and devices that had a higher one would receive nothing until the server reached it.
  let minWriteCheckpoint = Date.now()

  return {
    /** The state that a device should reach: all its buckets as they are now. */
    checkpoint(userId: AccountId, clientId: string, buckets: string[]): Checkpoint {
      const write = writeCheckpoint.get(userId, clientId) as { number: number } | undefined
      const found = bucketsOf.all(JSON.stringify(buckets)) as (Bucket & { last_op_id: number })[]
      const lastOpId = Math.max(0, ...found.map(({ last_op_id }) => last_op_id))
      return {
        lastOpId,
        checksum: checksumAt(lastOpId),
        writeCheckpoint: Math.max(write?.number ?? 0, minWriteCheckpoint),
        buckets: found.map(({ bucket, priority, count }) => ({ bucket, priority, count })),
      }
    },
    countAfter: (bucket: string, after: number, upTo: number): number =>
      (countAfter.get(bucket, after, upTo) as { count: number }).count,
    /**
     * Returns the bucket's next operations, as many as fit in one line of the stream. If the bucket
     * has none at `upTo`, the last line ends with a MOVE to `upTo`, because the checkpoint's
     * checksum is for that position.
     */
    opsAfter(bucket: string, after: number, upTo: number): SyncOp[] {
      const account = accountOfBucket(bucket)
      const ops: SyncOp[] = []
      let length = 0
      let reached = after
      const add = (op: Omit<SyncOp, 'checksum'>) => {
        const checksum = checksumAt(op.op_id) - checksumAt(reached)
        ops.push({ ...op, checksum: (checksum + CHECKSUM_RANGE) % CHECKSUM_RANGE })
        reached = op.op_id
      }
      for (const row of opsAfter.iterate(bucket, after, upTo)) {
        const op = row as Omit<SyncOp, 'checksum'>
        // Only operations logged by earlier versions of the server already contain `data`.
        if (op.op === 'PUT') op.data ??= sentRow(account, op.object_type ?? '', op.object_id ?? '')
        add(op)
        length += op.data?.length ?? 0
        if (ops.length === MAX_OPS_PER_LINE || length > MAX_CHARACTERS_PER_LINE) return ops
      }
      if (reached < upTo) add({ op_id: upTo, op: 'MOVE', data: null })
      return ops
    },
    /**
     * Called when a device has sent all its changes. Returns a number that the next checkpoint repeats. This tells the
     * device that the checkpoint contains those changes.
     */
    takeWriteCheckpoint(userId: AccountId, clientId: string): number {
      return (nextWriteCheckpoint.get(userId, clientId, Date.now()) as { number: number }).number
    },
    /** Removes the buckets' rows from devices. `eraseAccounts.ts` deletes the operations later. */
    forget(userId: AccountId, buckets: string[]): void {
      for (const bucket of buckets) {
        db.prepare(Sql`DELETE FROM sync_log_buckets WHERE bucket = ?`).run(bucket)
      }
      db.prepare(Sql`DELETE FROM sync_write_checkpoints WHERE user_id = ?`).run(userId)
      // Devices only remove the rows at a checkpoint that isn't lower than the one after their last change.
      minWriteCheckpoint = Date.now()
    },
  }
}

/**
 * A device adds up the checksums of the operations it receives and compares the sum with the bucket's checksum. Here,
 * the sum up to an operation is just the operation's number plus a random mark, so it stays the same when earlier
 * operations are removed from the log. Each start of the server chooses a new mark for the operations that follow.
 * After a restore from a backup, new operations can get the numbers of lost ones, but their mark is different. The sums
 * don't match then, and the device downloads everything again.
 */
function createChecksums(db: Database) {
  db.prepare(Sql`INSERT OR REPLACE INTO sync_log_starts VALUES ((${LAST_OP_SQL}), ?)`).run(
    randomInt(CHECKSUM_RANGE),
  )
  const starts = db
    .prepare(Sql`SELECT after_op_id, mark FROM sync_log_starts ORDER BY after_op_id`)
    .all() as { after_op_id: number; mark: number }[]

  return (opId: number): number => {
    const start = starts.findLast(({ after_op_id }) => after_op_id < opId)
    return start ? (start.mark + opId) % CHECKSUM_RANGE : 0
  }
}
