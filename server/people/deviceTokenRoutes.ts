import { createDeviceTokenRequestSchema } from '@fendles/core/wire/deviceTokens'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { readBody } from '../readBody'
import type { SignedInEnv } from './signedIn'

/** For the tokens with which the share sheet saves notes while the app is closed. */
export function deviceTokenRoutes({ deviceTokens }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  routes.post(paths.me.deviceTokens, async (c) => {
    const { platform, label = null } = await readBody(c, createDeviceTokenRequestSchema)
    return c.json(deviceTokens.make(c.get('userId'), platform, label))
  })
  routes.get(paths.me.deviceTokens, (c) =>
    c.json({ deviceTokens: deviceTokens.ofPerson(c.get('userId')) }),
  )
  routes.delete(paths.me.deviceTokens, (c) =>
    c.json({ revoked: deviceTokens.revoke(c.get('userId')) }),
  )
  routes.delete(paths.me.deviceToken(':id'), (c) =>
    c.json({ revoked: deviceTokens.revoke(c.get('userId'), c.req.param('id')) }),
  )
  return routes
}
