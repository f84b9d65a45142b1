import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import type { NewOperation, OutboxOp } from '@fendles/core/wire/operations'
import { writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryDatabase, LibraryTransaction } from '../database/port'
import { BULK_WRITE_FLAG } from '../schema/statements'
import { HAS_MARKS_AFTER_ENTRY_SQL, NEWEST_ENTRY_SQL } from '../schema/uploadQueue'
import { insertBulkOps, insertOps, type ParseOptions, parseWireOp } from './operations'
import { type RowWrites, rowChangesIn } from './rowChanges'

export type WriteOptions = ParseOptions & {
  userId?: AccountId
  now?: () => string
}

/** `opId` is for task actions, whose tasks store the id too. */
type QueueOptions = { opId?: string; clientUpdatedAt?: string }

/** What a write function can do. Everything is saved together or not at all. */
export type WriteContext = RowWrites & {
  /** The time of the whole write, shared by its rows and operations. */
  now: string
  tx: LibraryTransaction
  readonly userId: AccountId
  newId: typeof newId
  /** Queues an operation that tells the server about the change. */
  queue(op: NewOperation, options?: QueueOptions): Promise<OutboxOp>
  queueMany(
    ops: NewOperation[],
    options?: Pick<QueueOptions, 'clientUpdatedAt'>,
  ): Promise<OutboxOp[]>
  /**
   * For changing many rows at once, and for changes that the server needn't hear about. The rows aren't marked for
   * upload, and operations go to a separate queue.
   */
  bulk<Result>(work: () => Promise<Result>): Promise<Result>
}

export type Write<Args extends unknown[], Result> = (
  context: WriteContext,
  ...args: Args
) => Promise<Result>

/**
 * Use this to change the library. A write that changes synced rows outside `bulk` must queue an
 * operation for the server. Otherwise, it fails and is rolled back.
 */
export function runWrite<Args extends unknown[], Result>(
  db: LibraryDatabase,
  write: Write<Args, Result>,
  args: Args,
  options?: WriteOptions,
): Promise<Result> {
  return db.writeTransaction((tx) => runWriteIn(tx, write, args, options))
}

/** Runs a write inside the caller's transaction. The caller decides what to undo if it fails. */
export async function runWriteIn<Args extends unknown[], Result>(
  tx: LibraryTransaction,
  write: Write<Args, Result>,
  args: Args,
  options: WriteOptions = {},
): Promise<Result> {
  const { now = isoNow } = options
  const before = await tx.get<{ entry: number | null }>(NEWEST_ENTRY_SQL)
  const { context, countQueued } = createContext(tx, now(), options)

  const result = await write(context, ...args)

  // Triggers mark each changed row in the queue, except during bulk writes.
  if (countQueued() === 0 && (await tx.get(HAS_MARKS_AFTER_ENTRY_SQL, [before?.entry ?? 0]))) {
    throw new WriteContractError(
      'This write changed synced rows but queued no change, so the change would never reach the server. Call ctx.queue(...) in the same write, or ctx.bulk(...) for a bulk write.',
    )
  }
  return result
}

function createContext(
  tx: LibraryTransaction,
  now: string,
  { userId, dropUnknownFields }: WriteOptions,
) {
  let mainQueueCount = 0
  let bulkDepth = 0

  function prepare(op: NewOperation, { opId, clientUpdatedAt = now }: QueueOptions = {}): OutboxOp {
    if (opId !== undefined && op.entity !== 'task_action') {
      throw new WriteContractError('Only task actions accept a supplied ID.')
    }
    return parseWireOp({ ...op, opId: opId ?? newId(), clientUpdatedAt }, { dropUnknownFields })
  }

  async function addToQueue(ops: OutboxOp[]): Promise<void> {
    if (bulkDepth > 0) return insertBulkOps(tx, ops, now)
    await insertOps(tx, ops)
    mainQueueCount += ops.length
  }

  const context: WriteContext = {
    ...rowChangesIn(tx),
    now,
    tx,
    newId,
    get userId() {
      if (userId) return userId
      throw new WriteContractError('This write needs a signed-in account and there is none.')
    },

    async queue(op, options) {
      const prepared = prepare(op, options)
      await addToQueue([prepared])
      return prepared
    },

    async queueMany(ops, options) {
      const prepared = ops.map((op) => prepare(op, options))
      await addToQueue(prepared)
      return prepared
    },

    async bulk(work) {
      if (bulkDepth === 0) await writeLibraryFact(tx, BULK_WRITE_FLAG, '1')
      bulkDepth++
      try {
        return await work()
      } finally {
        bulkDepth--
        if (bulkDepth === 0) await writeLibraryFact(tx, BULK_WRITE_FLAG, null)
      }
    },
  }
  return { context, countQueued: () => mainQueueCount }
}
