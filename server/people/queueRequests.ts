import { setImmediate } from 'node:timers/promises'
import type { AccountId } from '@fendles/core/ids/recordId'
import { createMiddleware } from 'hono/factory'
import type { SignedInEnv } from './signedIn'

/**
 * Starts only one request per account in each turn of the event loop, so that somebody who sends hundreds at once
 * doesn't hold up everybody else.
 */
export function queueRequests() {
  const latest = new Map<AccountId, Promise<void>>()
  return createMiddleware<SignedInEnv>(async (c, next) => {
    const account = c.get('userId')
    const turn = Promise.resolve(latest.get(account)).then(() => setImmediate())
    latest.set(account, turn)
    await turn
    if (latest.get(account) === turn) latest.delete(account)
    return next()
  })
}
