import { isIP } from 'node:net'
import { getConnInfo } from '@hono/node-server/conninfo'
import { type Context, Hono } from 'hono'
import { csrf } from 'hono/csrf'
import { z } from 'zod'
import type { ServerContext } from '../context'
import { openAccount } from './accounts'
import { emailKey } from './people'
import { elsewherePage, whoPage } from './ssoPages'

const NAMES = { google: 'Google', apple: 'Apple' } as const

const provider = z.enum(['google', 'apple'])
// A ticket signs its holder in, so it only ever goes back to the app itself.
const redirect = z.url().refine((address) => {
  const { protocol, hostname } = new URL(address)
  return protocol === 'fendles:' || (/^https?:$/.test(protocol) && hostname === 'localhost')
})

/**
 * Stands in for the single sign-on providers: a page on which one picks who to be, without any
 * proof. So it is only for the person at this machine, and no web site may ask in their name.
 */
export function ssoRoutes(context: ServerContext) {
  const { people, sessions } = context
  const routes = new Hono()

  routes.use('/:provider', async (c, next) => {
    if (isFromThisMachine(c)) return next()
    return c.html(elsewherePage(NAMES[provider.parse(c.req.param('provider'))]), 403)
  })
  routes.use(csrf())

  routes.get('/:provider', (c) => {
    const name = NAMES[provider.parse(c.req.param('provider'))]
    const target = redirect.parse(c.req.query('redirect'))
    return c.html(whoPage({ provider: name, people: people.all(), redirect: target }))
  })

  routes.post('/:provider', async (c) => {
    provider.parse(c.req.param('provider'))
    const form = z.object({ emailAddress: z.email(), redirect }).parse(await c.req.parseBody())
    const email = emailKey(form.emailAddress)
    const person =
      people.byEmail(email) ?? openAccount(context, { email, name: null, passwordHash: null })
    const target = new URL(form.redirect)
    target.searchParams.set('ticket', sessions.ticket(person.userId))
    return c.redirect(target.toString())
  })
  return routes
}

/** A site can have its own name lead to this machine, and would then pass for our own page. */
function isFromThisMachine(c: Context): boolean {
  const { hostname } = new URL(c.req.url)
  const isOwnName = hostname === 'localhost' || isIP(hostname.replace(/^\[|\]$/g, '')) !== 0
  const { address = '' } = getConnInfo(c).remote
  return isOwnName && /^(::1$|(::ffff:)?127\.)/.test(address)
}
