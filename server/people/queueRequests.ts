import { setImmediate } from 'node:timers/promises'
import type { AccountId } from '@fendles/core/ids/recordId'
import { createMiddleware } from 'hono/factory'
import type { SignedInEnv } from './signedIn'

/**
 * Starts the requests of each person one after the other. If hundreds arrive at once, requests of other people run in
 * between.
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
