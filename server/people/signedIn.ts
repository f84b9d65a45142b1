import { createMiddleware } from 'hono/factory'
import type { Tokens } from './tokens'

export type SignedInEnv = { Variables: { userId: string } }

/** Lets only signed-in people pass, and tells the routes behind it who is asking. */
export function signedIn(tokens: Tokens) {
  return createMiddleware<SignedInEnv>(async (c, next) => {
    const [, token = ''] = /^Bearer (.+)$/.exec(c.req.header('authorization') ?? '') ?? []
    const claims = await tokens.read('session', token)
    if (typeof claims?.sub !== 'string') {
      return c.json({ error: 'signed_out', message: 'Sign in again.' }, 401)
    }
    c.set('userId', claims.sub)
    return next()
  })
}
