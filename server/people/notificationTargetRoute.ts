import { notificationTargetSchema } from '@fendles/core/wire/notificationTargets'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { readBody } from '../readBody'
import type { SignedInEnv } from './signedIn'

export function notificationTargetRoute({ notificationTargets }: ServerContext) {
  const route = new Hono<SignedInEnv>()
  route.put('/', async (c) => {
    const target = await readBody(c, notificationTargetSchema)
    // The session may have ended while the request was being received.
    c.get('checkSession')()
    notificationTargets.save(c.get('sessionId'), target)
    return c.json({})
  })
  return route
}
