import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { SYNC_PUSH_SERVER_BUDGET_MS } from '@fendles/core/limits/limits'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { lastOfEach } from '@fendles/core/values/lastOfEach'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { UnsentText } from '@fendles/core/wire/payloads/operation'
import type { PushResult } from '@fendles/core/wire/push'
import type { ServerContext } from '../context'
import { nextTurn } from '../jobs/nextTurn'
import { withoutKnownChanges } from '../notes/withoutKnownChanges'
import { readTyped, typesInRecipe } from '../recipes/typedRecipes'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { transcribeRestoredRecording } from '../transcription/transcribeWaitingRecordings'
import { createOperationRunner } from './createOperationRunner'
import { longMerges, MergeNeeded } from './merging/longMerges'
import type { Sides } from './merging/mergeSides'
import { NOT_STARTED } from './outcome'
import { sortShopping } from './sortShopping'

/** After this time, other requests get a turn before the next operation. */
const SLICE_MS = 50

type Push = {
  account: AccountId
  ops: OutboxOp[]
  /** Throws if the sender may no longer change the account. */
  checkSender(): void
  gone: AbortSignal
}

export type Pushes = ReturnType<typeof createPushes>

/** Applies the operations that devices send. Each account's pushes run one after another. */
export function createPushes({ db, wakeUps, filing, jobs }: ServerContext) {
  const applyOperation = createOperationRunner({ db, wakeUps })
  const queues = new Map<string, ReturnType<typeof createSerialQueue>>()

  /** Other requests run after each slice, so anything may have changed between two operations. */
  async function applyAll(push: Push, deadline: number): Promise<PushResult[]> {
    const { account, checkSender, gone } = push
    const merges = longMerges(account)
    const results: PushResult[] = []
    const ops: OutboxOp[] = []
    for (const op of push.ops) {
      const words = await withoutKnownText(account, op.words)
      const lastWords = await withoutKnownText(account, op.lastWords)
      ops.push({ ...op, words, lastWords })
    }

    function applySlice(): Sides | null {
      const end = performance.now() + SLICE_MS
      for (const op of ops.slice(results.length)) {
        try {
          results.push(applyOperation(account, op, merges.merge))
        } catch (error) {
          if (error instanceof MergeNeeded) return error.sides
          throw error
        }
        if (performance.now() > end) break
      }
      return null
    }

    // Parsing the push has already taken time, so let other requests run first.
    await nextTurn()
    while (results.length < ops.length && performance.now() < deadline && !gone.aborted) {
      checkSender()
      // Committing a transaction takes longer than applying an operation, so several operations share one.
      const sides = transaction(db, applySlice)
      wakeUps.wake(account)
      if (sides) await merges.prepare(sides)
      await nextTurn()
    }
    // Parsing a typed recipe adds a version that the device doesn't know. The operations expect the
    // recipe as the device knew it, so all of them are applied first.
    for (const { entityId } of ops.filter(typesInRecipe)) {
      readTyped({ rows: accountRows(db, account), now: isoNow() }, idFrom(entityId))
      wakeUps.wake(account)
    }
    if (ops.some(changesShopping)) {
      while (sortNewShopping(account)) await nextTurn()
    }
    for (const { entity, entityId } of ops) {
      if (entity === 'recording') transcribeRestoredRecording({ db, jobs }, account, entityId)
    }
    // Choose fendles for new notes only after all operations, because one of them may contain the person's own choice.
    await filing.fileNew(account)
    const late = ops.slice(results.length)
    return [...results, ...late.map(({ opId }) => ({ opId, ...NOT_STARTED }))]
  }

  async function withoutKnownText(
    userId: AccountId,
    sent: readonly UnsentText[] = [],
  ): Promise<UnsentText[]> {
    const words: UnsentText[] = []
    for (const one of lastOfEach(sent, ({ noteId }) => noteId)) {
      const shortened = await withoutKnownChanges(db, { userId, noteId: one.noteId }, one.update)
      if (shortened) words.push({ ...one, ...shortened })
    }
    return words
  }

  /** Must run after the last change, because lines that are ticked or removed by then don't need to be sorted. */
  function sortNewShopping(account: AccountId): boolean {
    const hasSorted = transaction(db, () => sortShopping(accountRows(db, account), isoNow()))
    if (hasSorted) wakeUps.wake(account)
    return hasSorted
  }

  return (push: Push): Promise<PushResult[]> => {
    const deadline = performance.now() + SYNC_PUSH_SERVER_BUDGET_MS
    const inTurn = queues.get(push.account) ?? createSerialQueue()
    queues.set(push.account, inTurn)
    return inTurn(() => applyAll(push, deadline))
  }
}

function changesShopping(op: OutboxOp): boolean {
  return op.entity === 'shopping_change' || (op.entity === 'recipe_action' && !!op.payload.shopping)
}
