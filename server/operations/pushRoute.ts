import { isoNow } from '@fendles/core/dates/rowTime'
import { SYNC_PUSH_SERVER_BUDGET_MS } from '@fendles/core/ids/limits'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { type PushResult, pushRequestSchema } from '@fendles/core/wire/push'
import { SYNC_PUSH_NOT_STARTED_CODE } from '@fendles/core/wire/refusals'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { applyOperation } from './applyOperation'
import { Refusal } from './outcome'

/** Takes the changes that a phone made, in their order. */
export function pushRoute({ db, wakeUps }: ServerContext) {
  db.exec(`CREATE TABLE IF NOT EXISTS answered_ops (
    account TEXT NOT NULL, op_id TEXT NOT NULL, answer TEXT NOT NULL, PRIMARY KEY (account, op_id)
  ) STRICT, WITHOUT ROWID`)
  const findAnswer = db.prepare(
    'SELECT answer FROM answered_ops WHERE account = ? AND op_id = ?',
  )
  const keepAnswer = db.prepare('INSERT INTO answered_ops VALUES (?, ?, ?)')

  /** A phone that missed the answer sends the operation again, and must get the same one. */
  function answer(account: string, op: OutboxOp): PushResult {
    const earlier = findAnswer.get(account, op.opId)
    if (earlier) return JSON.parse(String(earlier.answer))
    return transaction(db, () => {
      const result = { opId: op.opId, ...outcomeOf(account, op) }
      if (result.code !== SYNC_PUSH_NOT_STARTED_CODE) {
        keepAnswer.run(account, op.opId, JSON.stringify(result))
      }
      return result
    })
  }

  function outcomeOf(account: string, op: OutboxOp) {
    const context = { rows: accountRows(db, account), now: isoNow() }
    try {
      return transaction(db, () => applyOperation(context, op))
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      const { code, message, details } = error
      return { result: 'error' as const, code, message, ...details }
    }
  }

  return new Hono<SignedInEnv>().post('/', async (c) => {
    const account = c.get('userId')
    const { ops } = await readBody(c, pushRequestSchema)
    const deadline = performance.now() + SYNC_PUSH_SERVER_BUDGET_MS
    const results = ops.map((op): PushResult => {
      if (performance.now() < deadline) return answer(account, op)
      return { opId: op.opId, result: 'error', code: SYNC_PUSH_NOT_STARTED_CODE }
    })
    wakeUps.wake(account)
    return c.json({ results })
  })
}
