import { createMiddleware } from 'hono/factory'
import type { Sessions } from './sessions'

export type SignedInEnv = { Variables: { userId: string } }

/** Lets only signed-in people pass, and tells the routes behind it who is asking. */
export function signedIn(sessions: Sessions) {
  return createMiddleware<SignedInEnv>(async (c, next) => {
    const [, token = ''] = /^Bearer (.+)$/.exec(c.req.header('authorization') ?? '') ?? []
    const userId = await sessions.userOf(token)
    if (!userId) return c.json({ error: 'signed_out', message: 'Sign in again.' }, 401)
    c.set('userId', userId)
    return next()
  })
}
