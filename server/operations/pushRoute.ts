import { isoNow, sixDigitTime } from '@fendles/core/dates/rowTime'
import { SYNC_PUSH_SERVER_BUDGET_MS } from '@fendles/core/ids/limits'
import { fieldsLeftOut } from '@fendles/core/wire/fieldsLeftOut'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { type PushResult, pushRequestSchema } from '@fendles/core/wire/push'
import { REFUSAL_CODES, SYNC_PUSH_NOT_STARTED_CODE } from '@fendles/core/wire/refusals'
import { Hono } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'
import { applyOperation } from './applyOperation'
import { type Outcome, Postponed, Refusal } from './outcome'

const NOT_STARTED: Outcome = { result: 'error', code: SYNC_PUSH_NOT_STARTED_CODE }

/** Takes the changes that a phone made, in their order. */
export function pushRoute({ db, settings, wakeUps }: ServerContext) {
  db.exec(`CREATE TABLE IF NOT EXISTS answered_ops (
    account TEXT NOT NULL, op_id TEXT NOT NULL, answer TEXT NOT NULL, PRIMARY KEY (account, op_id)
  ) STRICT, WITHOUT ROWID`)
  const findAnswer = db.prepare('SELECT answer FROM answered_ops WHERE account = ? AND op_id = ?')
  const keepAnswer = db.prepare('INSERT INTO answered_ops VALUES (?, ?, ?)')
  // Phones send what was postponed first and again, so this needn't outlive the process.
  const awaitedNotes = new Map<string, Set<string>>()

  function earlierAnswer(account: string, opId: string): PushResult | undefined {
    const earlier = findAnswer.get(account, opId)
    return earlier && JSON.parse(String(earlier.answer))
  }

  /** A phone that missed the answer sends the operation again, and must get the same one. */
  function answer(account: string, op: OutboxOp): PushResult {
    const earlier = earlierAnswer(account, op.opId)
    if (earlier) return earlier
    const result = { opId: op.opId, ...outcomeOf(account, op) }
    const isSettled = result.result !== 'error' || REFUSAL_CODES.includes(result.code ?? '')
    if (isSettled) keepAnswer.run(account, op.opId, JSON.stringify(result))
    return result
  }

  function outcomeOf(account: string, op: OutboxOp): Outcome {
    const awaited = awaitedNotes.get(account) ?? new Set()
    awaitedNotes.set(account, awaited)
    const context = {
      rows: accountRows(db, account),
      now: isoNow(),
      madeAt: sixDigitTime(op.clientUpdatedAt),
      awaitedNotes: awaited,
      answerTo: (opId: string) => earlierAnswer(account, opId),
    }
    try {
      return transaction(db, () => applyOperation(context, op))
    } catch (error) {
      if (error instanceof Postponed) return NOT_STARTED
      if (error instanceof Refusal) {
        const { code, message, details } = error
        return { result: 'error', code, message, ...details }
      }
      if (isStorageTrouble(error)) throw error
      // One operation that we fail at must not keep all the others from being saved.
      console.error(error)
      return { result: 'error', message: 'The server could not save this change.' }
    }
  }

  return new Hono<SignedInEnv>().post('/', async (c) => {
    const account = c.get('userId')
    const { ops } = await readBody(c, pushRequestSchema)
    if (settings.refuseUnknownFields) refuseUnknownFields(await c.req.json(), { ops })
    const deadline = performance.now() + SYNC_PUSH_SERVER_BUDGET_MS
    // The disk takes longer over a transaction than we over an operation, so they share one.
    const results = transaction(db, () =>
      ops.map((op): PushResult => {
        if (performance.now() < deadline) return answer(account, op)
        return { opId: op.opId, ...NOT_STARTED }
      }),
    )
    wakeUps.wake(account)
    return c.json({ results })
  })
}

function refuseUnknownFields(body: unknown, read: object): void {
  const [field] = fieldsLeftOut(body, read)
  if (field === undefined) return
  throw new HTTPException(400, { message: `${field}: Nobody here knows this field.` })
}
