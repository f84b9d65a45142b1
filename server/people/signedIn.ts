/*
 * Turns the bearer token of a request into the ids of its user and session, which later handlers
 * read from the context. Without an open session they never run, and the caller gets a 401.
 */
import type { Context } from 'hono'
import { createMiddleware } from 'hono/factory'
import { HTTPException } from 'hono/http-exception'
import type { Sessions, SignedIn } from './sessions'

/** `checkSession` refuses the request if the session has ended since it began. */
export type SignedInEnv = { Variables: SignedIn & { checkSession: () => void } }

export function signedIn(sessions: Sessions) {
  return createMiddleware<SignedInEnv>(async (c, next) => {
    const person = await sessions.signedIn(bearerToken(c))
    if (!person) return signedOut(c)
    c.set('userId', person.userId)
    c.set('sessionId', person.sessionId)
    c.set('checkSession', () => {
      // Looks the session up again, because `person` only tells how things stood when the request
      // began. A handler can call this after slow work, before it writes or sends anything.
      if (!sessions.isOpen(person.sessionId)) throw new HTTPException(401, { res: signedOut(c) })
    })
    return next()
  })
}

export function bearerToken(c: Context): string {
  return /^Bearer (.+)$/.exec(c.req.header('authorization') ?? '')?.[1] ?? ''
}

export function signedOut(c: Context) {
  return c.json({ error: 'signed_out', message: 'Sign in again.' }, 401)
}
