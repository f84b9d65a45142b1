import { setImmediate } from 'node:timers/promises'
import type { AccountId } from '@fendles/core/ids/recordId'
import { createMiddleware } from 'hono/factory'
import type { SignedInEnv } from './signedIn'

/**
 * Begins the requests of one person one after the other. Of hundreds that come at once, each takes its
 * moment, and other people's come in between.
 */
export function oneByOne() {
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
