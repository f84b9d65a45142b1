import { setImmediate } from 'node:timers/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { SYNC_PUSH_SERVER_BUDGET_MS } from '@fendles/core/ids/limits'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { createTurns } from '@fendles/core/values/createTurns'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { UnsentWords } from '@fendles/core/wire/payloads/operation'
import type { PushResult } from '@fendles/core/wire/push'
import type { ServerContext } from '../context'
import { newsOfUpdate } from '../notes/newsOfUpdate'
import { readTyped, typesInRecipe } from '../recipes/typedRecipes'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { transcribeRestoredRecording } from '../transcription/transcribeWaitingRecordings'
import { createAnswers } from './answers'
import { longMerges, MergeNeeded } from './merging/longMerges'
import type { Sides } from './merging/mergeSides'
import { NOT_STARTED } from './outcome'
import { sortShopping } from './sortShopping'

/** How long others wait at most while small operations are done. */
const SLICE_MS = 50

type Push = {
  account: AccountId
  ops: OutboxOp[]
  /** Ends the push when its sender may not change the account any more. */
  checkSender(): void
  gone: AbortSignal
}

export type Pushes = ReturnType<typeof createPushes>

/** Applies what devices send, in its order, and one push of an account after the other. */
export function createPushes({ db, wakeUps, filing, jobs }: ServerContext) {
  const answer = createAnswers({ db, wakeUps })
  const queues = new Map<string, ReturnType<typeof createTurns>>()

  /** Others get their turn after each slice, so between two operations all can have changed. */
  async function answerAll(push: Push, deadline: number): Promise<PushResult[]> {
    const { account, checkSender, gone } = push
    const merges = longMerges(account)
    const results: PushResult[] = []
    const ops: OutboxOp[] = []
    for (const op of push.ops) ops.push(op.words ? await withNewsAlone(account, op, op.words) : op)

    function answerSome(): Sides | null {
      const end = performance.now() + SLICE_MS
      for (const op of ops.slice(results.length)) {
        try {
          results.push(answer(account, op, merges.merge))
        } catch (error) {
          if (error instanceof MergeNeeded) return error.sides
          throw error
        }
        if (performance.now() > end) break
      }
      return null
    }

    // Reading what a push says takes its time too.
    await setImmediate()
    while (results.length < ops.length && performance.now() < deadline && !gone.aborted) {
      checkSender()
      // The disk takes longer over a transaction than we over an operation, so they share one.
      const sides = transaction(db, answerSome)
      wakeUps.wake(account)
      await (sides ? merges.prepare(sides) : setImmediate())
    }
    // After what was changed over the recipe as its device had it.
    for (const { entityId } of ops.filter(typesInRecipe)) {
      readTyped({ rows: accountRows(db, account), now: isoNow() }, idFrom(entityId))
      wakeUps.wake(account)
    }
    if (ops.some(({ entity }) => entity === 'shopping_change')) {
      while (sortNewShopping(account)) await setImmediate()
    }
    for (const { entity, entityId } of ops) {
      if (entity === 'recording') transcribeRestoredRecording({ db, jobs }, account, entityId)
    }
    // Last, because the person may have chosen a place for a new note themselves.
    await filing.fileNew(account)
    const late = ops.slice(results.length)
    return [...results, ...late.map(({ opId }) => ({ opId, ...NOT_STARTED }))]
  }

  /** What was typed over days comes in tens of thousands of pieces, which a thread puts together. */
  async function withNewsAlone(
    userId: AccountId,
    op: OutboxOp,
    sent: readonly UnsentWords[],
  ): Promise<OutboxOp> {
    const words: UnsentWords[] = []
    for (const one of sent) {
      const update = await newsOfUpdate(db, { userId, noteId: one.noteId }, one.update)
      if (update !== null) words.push({ ...one, update })
    }
    return { ...op, words }
  }

  /** After the last change, as what is ticked or taken off by then is nobody's to sort. */
  function sortNewShopping(account: AccountId): boolean {
    const hasSorted = transaction(db, () => sortShopping(accountRows(db, account), isoNow()))
    if (hasSorted) wakeUps.wake(account)
    return hasSorted
  }

  return (push: Push): Promise<PushResult[]> => {
    const deadline = performance.now() + SYNC_PUSH_SERVER_BUDGET_MS
    const inTurn = queues.get(push.account) ?? createTurns()
    queues.set(push.account, inTurn)
    return inTurn(() => answerAll(push, deadline))
  }
}
