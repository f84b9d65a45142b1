import { isoNow } from '@fendles/core/dates/rowTime'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryDatabase } from '../database/port'
import type { HoldRule } from '../writes/holdRule'
import { rowsTouchedByOp } from '../writes/rowsTouchedByOp'
import type { SettleStep } from '../writes/settleStep'
import { readBulkQueue, withEarlierBulkOps } from './bulkQueue'
import { createReleases } from './createReleases'
import { createPushSender, type PushSenderOptions } from './pushSender'
import type { Lane, QueuedOp } from './queuedOp'
import { ENTRIES_PER_READ, readQueue } from './readQueue'
import { createSettler } from './settler'
import { reportStaleNoteText } from './staleNoteText'

export type Uploader = ReturnType<typeof createUploader>

export type UploaderOptions = PushSenderOptions & {
  db: LibraryDatabase
  /** Decide which operations have to wait. */
  holdRules: HoldRule[]
  /** What features do before an operation is sent, and once the server has answered. */
  settleSteps: SettleStep[]
}

/** Ends an upload that had to leave some operations for later. This isn't a failure. */
export class UploadRetryLater extends Error {
  override name = 'UploadRetryLater'

  constructor() {
    super('The server did not take some changes yet. They will be tried again.')
  }
}

type Left = 'nothing' | 'waiting' | 'postponed'

/** How long an upload waits for operations that a hold rule keeps back. */
const HELD_CHANGES_TIMEOUT_MS = 2000

export function createUploader(options: UploaderOptions) {
  const { db, holdRules, settleSteps, signal } = options
  const sender = createPushSender(options)
  const settler = createSettler(db, [reportStaleNoteText(), ...settleSteps])
  const mainInTurn = createSerialQueue()
  // Every upload that contains bulk operations waits its turn here, even an upload of the main
  // queue. Otherwise, a bulk operation could be sent twice at the same time.
  const bulkInTurn = createSerialQueue()
  const releases = createReleases(signal)

  const mustFollow = (later: OutboxOp, earlier: OutboxOp) =>
    holdRules.some((rule) => rule.mustFollow?.(later, earlier))

  /** Returns false if the queue is empty. */
  async function sendBatch(entries = ENTRIES_PER_READ): Promise<boolean> {
    const batch = await readQueue(db, isoNow(), entries)
    if (!batch) return false
    if (batch.unsendable.length > 0) await settler.refuseUnsendable(batch.unsendable)
    const sequence = await withEarlierBulkOps(db, batch.ops)
    const hasBulk = sequence.some(({ lane }) => lane === 'bulk')
    const send = () => sendAndSettle(sequence, 'main')
    const count = releases.count()
    const left = await (hasBulk ? bulkInTurn(send) : send())
    if (left === 'nothing') return true
    // What has to be sent first may be further back in the queue, so read more of it. For example,
    // a task waits until the text of its note is sent, and the text waits until a move of the note
    // is sent.
    if (left === 'waiting' && !batch.isWhole) return sendBatch(entries * 2)
    // Give the held operations a moment. If the upload ended with an error now, the sync engine would only retry after
    // a while.
    if (left === 'waiting' && (await releases.waitForNewer(count, HELD_CHANGES_TIMEOUT_MS)))
      return true
    throw new UploadRetryLater()
  }

  /**
   * Returns what is left: operations that a hold rule keeps back ("waiting"), or that have to be sent later
   * ("postponed").
   */
  async function sendAndSettle(sequence: QueuedOp[], lane: Lane): Promise<Left> {
    const waiting = await findWaiting(sequence)
    const postponed: OutboxOp[] = []
    const hasToWait = (op: OutboxOp) => {
      if (postponed.length === 0) return false
      const sent = JSON.stringify(op)
      // The server would refuse a change that refers to something it hasn't created yet.
      const refersTo = (earlier: OutboxOp) =>
        [earlier.entityId, ...rowsTouchedByOp(earlier).map(({ id }) => id)].some((id) =>
          sent.includes(id),
        )
      return postponed.some((earlier) => mustFollow(op, earlier) || refersTo(earlier))
    }
    let rest = sequence.filter(({ op }) => !waiting.has(op.opId))
    while (rest.length > 0) {
      const request = nextRequest(rest)
      rest = rest.slice(request.length)
      const free = request.filter(({ op }) => {
        const mustWait = hasToWait(op)
        if (mustWait) postponed.push(op)
        return !mustWait
      })
      const ready = free.length > 0 ? await settler.prepare(free) : []
      if (ready.length === 0) continue
      postponed.push(...(await settler.settle(await sender.send(ready, lane))))
    }
    if (postponed.length > 0) return 'postponed'
    return waiting.size > 0 ? 'waiting' : 'nothing'
  }

  async function findWaiting(sequence: QueuedOp[]): Promise<ReadonlySet<string>> {
    const ops = sequence.map(({ op }) => op)
    const found = await Promise.all(holdRules.map((rule) => rule.findWaiting?.(db, ops) ?? []))
    return new Set(found.flatMap((ids) => [...ids]))
  }

  /** As many operations as the server can handle, but none that must wait for the response to another one. */
  function nextRequest(sequence: QueuedOp[]): QueuedOp[] {
    const batch = sequence.slice(0, sender.limit())
    const end = batch.findIndex(({ op }, index) =>
      batch.slice(0, index).some((earlier) => mustFollow(op, earlier.op)),
    )
    return end === -1 ? batch : batch.slice(0, end)
  }

  return {
    /** Sends everything in the main queue. Fails if that isn't possible. */
    uploadMain: (): Promise<void> =>
      mainInTurn(async () => {
        while (await sendBatch()) {}
        sender.laneIsEmpty('main')
      }),

    /** Sends everything in the bulk queue. Returns false if some operations have to be sent later. */
    drainBulk: (): Promise<boolean> =>
      bulkInTurn(async () => {
        for (;;) {
          const { ops, unsendable } = await readBulkQueue(db, sender.limit())
          if (unsendable.length > 0) await settler.refuseUnsendable(unsendable)
          else if (ops.length === 0) break
          if ((await sendAndSettle(ops, 'bulk')) !== 'nothing') return false
        }
        sender.laneIsEmpty('bulk')
        return true
      }),

    /** Call this when operations that a hold rule kept back may be sent. */
    retryHeldOps: releases.announce,

    /** Call this when the device wakes up, so that the time asleep doesn't count as silence of the server. */
    wake: sender.wake,
  }
}
