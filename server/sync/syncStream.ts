import { performance } from 'node:perf_hooks'
import { setImmediate, setTimeout } from 'node:timers/promises'
import type { AccountId } from '@fendles/core/ids/recordId'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { bucketsOf, NOTES_PRIORITY, newestBucket } from './buckets'
import type { Checkpoint, SyncLog, SyncOp } from './syncLog'
import type { WakeUps } from './wakeUps'

const KEEP_ALIVE_MS = 20_000
/**
 * Changes within this time share a checkpoint. A device needs about as long for a checkpoint with one row as for one
 * with hundreds, because it then reads and draws its screens again. Without a pause, it would fall behind while another
 * device sends many changes.
 */
const MIN_PAUSE_MS = 500

const takeTurn = createSerialQueue()
/** Streams produce their lines one at a time, and the server answers waiting requests before each line. */
const letOthersGoFirst = () => takeTurn(() => setImmediate())

type SyncDevice = {
  userId: AccountId
  clientId: string
  /** The device already has each bucket's operations up to this id. */
  position: Map<string, number>
  tokenExpiresAt: number
  isSignedIn(): boolean
  /**
   * True if the device is signed in. Also true if the account was deleted, so that its devices
   * learn that nothing is left.
   */
  mayListen(): boolean
  gone: AbortSignal
}

/**
 * The response to one device, which stays open: a checkpoint with the operations that the device
 * doesn't have yet, and a new checkpoint after each change.
 */
export async function* syncStream(
  { log, wakeUps }: { log: SyncLog; wakeUps: WakeUps },
  device: SyncDevice,
): AsyncGenerator<object> {
  let sent = ''
  let lastLineAt = 0
  while (true) {
    await letOthersGoFirst()
    if (device.gone.aborted || Date.now() >= device.tokenExpiresAt || !device.mayListen()) break
    const wakeUpCount = wakeUps.count(device.userId)
    const all = log.checkpoint(device.userId, device.clientId, bucketsOf(device.userId))
    const checkpoint = withNewestNotes(all, log, device)
    const state = JSON.stringify(checkpoint)
    if (state !== sent) {
      const complete = yield* linesUpTo(checkpoint, log, device)
      if (!complete) continue
      sent = state
      lastLineAt = performance.now()
    } else if (msUntil(lastLineAt + KEEP_ALIVE_MS) === 0) {
      yield { token_expires_in: Math.floor((device.tokenExpiresAt - Date.now()) / 1000) }
      lastLineAt = performance.now()
    }
    const waitMs = Math.min(msUntil(lastLineAt + KEEP_ALIVE_MS), device.tokenExpiresAt - Date.now())
    await wakeUps.wait(device.userId, wakeUpCount, waitMs, device.gone)
    const pause = setTimeout(msUntil(lastLineAt + MIN_PAUSE_MS), null, { signal: device.gone })
    await pause.catch(() => {}) // It fails if the device has gone, which ends the loop.
  }
  // Makes the device request a new token. Without this line, the device would treat the end of the stream as a lost
  // connection.
  yield { token_expires_in: 0 }
}

const msUntil = (time: number) => Math.max(0, time - performance.now())

/**
 * Sends the buckets one after another, the most urgent first. Returns false if the checkpoint is incomplete, for
 * example because rows have changed in the meantime.
 */
async function* linesUpTo(
  checkpoint: Checkpoint,
  log: SyncLog,
  { position, gone, isSignedIn }: SyncDevice,
): AsyncGenerator<object, boolean> {
  const { lastOpId, buckets } = checkpoint
  const missing = buckets.map(({ bucket }) =>
    log.countAfter(bucket, position.get(bucket) ?? 0, lastOpId),
  )
  yield checkpointLine(checkpoint)
  let complete = true
  for (const [index, { bucket, priority }] of buckets.entries()) {
    let remaining = missing[index] ?? 0
    let after = position.get(bucket) ?? 0
    while (after < lastOpId) {
      await letOthersGoFirst()
      // Sending a whole library to a slow device takes minutes, so check again each time.
      if (gone.aborted || !isSignedIn()) return false
      const ops = log.opsAfter(bucket, after, lastOpId)
      const reached = ops.at(-1)?.op_id ?? lastOpId
      remaining -= ops.filter(({ op }) => op === 'PUT' || op === 'REMOVE').length
      position.set(bucket, reached)
      yield {
        data: {
          bucket,
          after: String(after),
          next_after: String(reached),
          has_more: reached < lastOpId,
          data: ops.map(opLine),
        },
      }
      after = reached
    }
    complete &&= remaining === 0
    const isMoreToCome = missing.slice(index + 1).some((count) => count > 0)
    // The device checks all buckets of this priority.
    const isLastOfPriority = buckets[index + 1]?.priority !== priority
    if (complete && isMoreToCome && isLastOfPriority) {
      yield { partial_checkpoint_complete: { last_op_id: String(lastOpId), priority } }
    }
  }
  if (complete) yield { checkpoint_complete: { last_op_id: String(lastOpId) } }
  return complete
}

/** Smaller libraries arrive within a second anyway. */
const MIN_ROWS_FOR_NEWEST = 500

/** Adds the bucket with the newest notes until the device has the bucket with all of them. */
function withNewestNotes(
  checkpoint: Checkpoint,
  log: SyncLog,
  { userId, position }: SyncDevice,
): Checkpoint {
  const { lastOpId, buckets } = checkpoint
  const newest = newestBucket(userId)
  const index = buckets.findIndex(({ priority }) => priority === NOTES_PRIORITY)
  const { bucket = '', count = 0 } = buckets[index] ?? {}
  // A device without the newest notes' bucket either has nothing yet or no longer needs that bucket.
  const hasAll = (position.get(bucket) ?? 0) >= (position.get(newest) ?? 1)
  if (hasAll || count < MIN_ROWS_FOR_NEWEST) return checkpoint
  const added = { bucket: newest, priority: 1, count: log.countAfter(newest, 0, lastOpId) }
  return { ...checkpoint, buckets: buckets.toSpliced(index, 0, added) }
}

function checkpointLine(checkpoint: Checkpoint): object {
  const { lastOpId, checksum, writeCheckpoint, buckets } = checkpoint
  return {
    checkpoint: {
      last_op_id: String(lastOpId),
      write_checkpoint: String(writeCheckpoint),
      buckets: buckets.map((bucket) => ({ ...bucket, checksum })),
    },
  }
}

function opLine({ op_id, op, object_type, object_id, checksum, data }: SyncOp): object {
  return { op_id: String(op_id), op, object_type, object_id, subkey: '', checksum, data }
}
