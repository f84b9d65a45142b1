import { setImmediate } from 'node:timers/promises'
import { SYNC_PUSH_SERVER_BUDGET_MS } from '@fendles/core/ids/limits'
import { createTurns } from '@fendles/core/values/createTurns'
import { fieldsLeftOut } from '@fendles/core/wire/fieldsLeftOut'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { type PushResult, pushRequestSchema } from '@fendles/core/wire/push'
import { Hono } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { transaction } from '../storage/database'
import { createAnswers, NOT_STARTED } from './answers'
import { longMerges, MergeNeeded } from './merging/longMerges'
import type { Sides } from './merging/mergeSides'

/** How long others wait at most while small operations are done. */
const SLICE_MS = 50

type Push = {
  account: string
  ops: OutboxOp[]
  deadline: number
  /** Ends the push when its device was signed out. */
  checkSession(): void
  gone: AbortSignal
}

/** Takes the changes that a phone made, in their order. */
export function pushRoute({ db, settings, wakeUps, filing }: ServerContext) {
  const answer = createAnswers(db)
  const queues = new Map<string, ReturnType<typeof createTurns>>()

  /** Others get their turn after each slice, so between two operations all can have changed. */
  async function answerAll(push: Push): Promise<PushResult[]> {
    const { account, ops, deadline, checkSession, gone } = push
    const merges = longMerges(account)
    const results: PushResult[] = []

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

    while (results.length < ops.length && performance.now() < deadline && !gone.aborted) {
      checkSession()
      // The disk takes longer over a transaction than we over an operation, so they share one.
      const sides = transaction(db, answerSome)
      wakeUps.wake(account)
      await (sides ? merges.prepare(sides) : setImmediate())
    }
    // Last, because the person may have chosen a place for a new note themselves.
    filing.fileNew(account)
    const late = ops.slice(results.length)
    return [...results, ...late.map(({ opId }) => ({ opId, ...NOT_STARTED }))]
  }

  return new Hono<SignedInEnv>().post('/', async (c) => {
    const account = c.get('userId')
    const { ops } = await readBody(c, pushRequestSchema)
    if (settings.refuseUnknownFields) refuseUnknownFields(await c.req.json(), { ops })
    const inTurn = queues.get(account) ?? createTurns()
    queues.set(account, inTurn)
    const push = {
      account,
      ops,
      deadline: performance.now() + SYNC_PUSH_SERVER_BUDGET_MS,
      checkSession: c.get('checkSession'),
      gone: c.req.raw.signal,
    }
    return c.json({ results: await inTurn(() => answerAll(push)) })
  })
}

function refuseUnknownFields(body: unknown, read: object): void {
  const [field] = fieldsLeftOut(body, read)
  if (field === undefined) return
  throw new HTTPException(400, { message: `${field}: Nobody here knows this field.` })
}
