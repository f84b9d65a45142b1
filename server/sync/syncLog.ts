import type { DatabaseSync } from 'node:sqlite'

// A line stands in memory for as long as a device takes to read it, here and there.
const OPS_A_LINE = 1000
const CHARACTERS_A_LINE = 500_000

/**
 * What the devices still have to hear, kept as the sync engine's protocol wants it: a bucket is an
 * ordered list of operations on rows, and its checksum covers every operation it ever held. So an
 * operation that a later one replaces stays, as an empty "MOVE" with its checksum.
 */
const STATEMENTS = `
  CREATE TABLE IF NOT EXISTS sync_buckets (
    bucket TEXT PRIMARY KEY, priority INTEGER NOT NULL,
    checksum INTEGER NOT NULL, count INTEGER NOT NULL, last_op_id INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE IF NOT EXISTS sync_ops (
    op_id INTEGER PRIMARY KEY AUTOINCREMENT, bucket TEXT NOT NULL, priority INTEGER NOT NULL,
    op TEXT NOT NULL, object_type TEXT NOT NULL, object_id TEXT NOT NULL, data TEXT,
    checksum INTEGER NOT NULL DEFAULT (abs(random()) % 4294967296), replaced_by INTEGER
  ) STRICT;
  CREATE INDEX IF NOT EXISTS sync_ops_by_bucket ON sync_ops (bucket, op_id);
  CREATE INDEX IF NOT EXISTS sync_ops_latest
    ON sync_ops (bucket, object_type, object_id) WHERE replaced_by IS NULL;
  CREATE TRIGGER IF NOT EXISTS sync_ops_added AFTER INSERT ON sync_ops BEGIN
    UPDATE sync_ops SET op = 'MOVE', data = NULL, replaced_by = NEW.op_id
      WHERE bucket = NEW.bucket AND object_type = NEW.object_type AND object_id = NEW.object_id
        AND replaced_by IS NULL AND op_id < NEW.op_id;
    INSERT INTO sync_buckets (bucket, priority, checksum, count, last_op_id)
      VALUES (NEW.bucket, NEW.priority, NEW.checksum, 1, NEW.op_id)
      ON CONFLICT (bucket) DO UPDATE SET checksum = (checksum + excluded.checksum) % 4294967296,
        count = count + 1, last_op_id = excluded.last_op_id;
  END;
  CREATE TABLE IF NOT EXISTS sync_write_checkpoints (
    user_id TEXT NOT NULL, client_id TEXT NOT NULL, number INTEGER NOT NULL,
    PRIMARY KEY (user_id, client_id)
  ) STRICT;
`

export type Bucket = {
  bucket: string
  priority: number
  checksum: number
  count: number
  last_op_id: number
}

export type Checkpoint = { lastOpId: number; writeCheckpoint: number | null; buckets: Bucket[] }

export type SyncOp = {
  op_id: number
  op: 'PUT' | 'REMOVE' | 'MOVE'
  object_type: string
  object_id: string
  checksum: number
  data: string | null
  replaced_by: number | null
}

export type SyncLog = ReturnType<typeof createSyncLog>

export function createSyncLog(db: DatabaseSync) {
  db.exec(STATEMENTS)
  const bucketsOf = db.prepare(`
    SELECT bucket, priority, checksum, count, last_op_id FROM sync_buckets
    WHERE bucket IN (SELECT value FROM json_each(?)) ORDER BY priority, bucket`)
  // Not the largest in the table: a deleted account takes its operations along.
  const lastOp = db.prepare(
    "SELECT coalesce((SELECT seq FROM sqlite_sequence WHERE name = 'sync_ops'), 0) AS id",
  )
  const opsAfter = db.prepare(`
    SELECT op_id, op, object_type, object_id, checksum, data, replaced_by FROM sync_ops
    WHERE bucket = ? AND op_id > ? AND op_id <= ? ORDER BY op_id`)
  const writeCheckpoint = db.prepare(
    'SELECT number FROM sync_write_checkpoints WHERE user_id = ? AND client_id = ?',
  )
  const nextWriteCheckpoint = db.prepare(`
    INSERT INTO sync_write_checkpoints VALUES (?, ?, 1)
    ON CONFLICT DO UPDATE SET number = number + 1 RETURNING number`)

  return {
    /** The state a device should reach: all of its buckets as they stand now. */
    checkpoint(userId: string, clientId: string, buckets: string[]): Checkpoint {
      const write = writeCheckpoint.get(userId, clientId) as { number: number } | undefined
      return {
        lastOpId: (lastOp.get() as { id: number }).id,
        writeCheckpoint: write?.number ?? null,
        buckets: bucketsOf.all(JSON.stringify(buckets)) as Bucket[],
      }
    },
    /** The next operations that a device lacks, as many as make up one line of its stream. */
    opsAfter(bucket: string, after: number, upTo: number): SyncOp[] {
      const ops: SyncOp[] = []
      let length = 0
      for (const row of opsAfter.iterate(bucket, after, upTo)) {
        const op = row as SyncOp
        ops.push(op)
        length += op.data?.length ?? 0
        if (ops.length === OPS_A_LINE || length > CHARACTERS_A_LINE) break
      }
      return ops
    },
    /** Numbers the moment a device has emptied its queue; a later checkpoint then carries it back. */
    takeWriteCheckpoint(userId: string, clientId: string): number {
      return (nextWriteCheckpoint.get(userId, clientId) as { number: number }).number
    },
    /** Takes buckets away. The devices that had them drop all rows that came in them. */
    forget(userId: string, buckets: string[]): void {
      for (const bucket of buckets) {
        db.prepare('DELETE FROM sync_ops WHERE bucket = ?').run(bucket)
        db.prepare('DELETE FROM sync_buckets WHERE bucket = ?').run(bucket)
      }
      db.prepare('DELETE FROM sync_write_checkpoints WHERE user_id = ?').run(userId)
    },
  }
}
