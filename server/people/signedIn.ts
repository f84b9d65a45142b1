import { createMiddleware } from 'hono/factory'
import type { Sessions, SignedIn } from './sessions'

export type SignedInEnv = { Variables: SignedIn }

/** Lets only signed-in people pass, and tells the routes behind it who is asking. */
export function signedIn(sessions: Sessions) {
  return createMiddleware<SignedInEnv>(async (c, next) => {
    const [, token = ''] = /^Bearer (.+)$/.exec(c.req.header('authorization') ?? '') ?? []
    const person = await sessions.signedIn(token)
    if (!person) return c.json({ error: 'signed_out', message: 'Sign in again.' }, 401)
    c.set('userId', person.userId)
    c.set('sessionId', person.sessionId)
    return next()
  })
}
