import { paths } from '@fendles/core/wire/paths'
import { ssoProviderSchema } from '@fendles/core/wire/signIn'
import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { csrf } from 'hono/csrf'
import { z } from 'zod'
import type { ServerContext } from '../context'
import { openAccount } from './accounts'
import { isFromThisMachine, isOwnName } from './callerNetwork'
import { emailKey } from './people'
import { elsewherePage, whoPage } from './ssoPages'

const TICKET_LIFE_MS = 10 * 60_000
const MAX_FORM_BYTES = 10_000
const NAMES = { google: 'Google', apple: 'Apple' } as const

const returnSchema = z.object({
  // Only allows addresses on this machine or in the app. Another site could otherwise send people here with its own
  // challenge, and sign in with the ticket that it gets back.
  redirect: z.string().refine((address) => {
    return /^https?:/.test(address) ? isOwnName(address) : /^fendles:\/\/\w/.test(address)
  }),
  challenge: z.string().regex(/^[0-9a-f]{64}$/),
})

/**
 * Replaces the single sign-on providers with a page on which people choose an account without any proof. It therefore
 * only works on the machine that runs the server.
 */
export function ssoRoutes(context: ServerContext) {
  const { people, settings, tickets } = context
  const routes = new Hono<{ Bindings: HttpBindings }>()
  const page = paths.auth.singleSignOn(':provider')
  const providerName = (provider = '') => NAMES[ssoProviderSchema.parse(provider)]

  routes.use(page, csrf(), async (c, next) => {
    // Prevents clickjacking: another site could otherwise embed this page and trick people into clicking it.
    c.header('content-security-policy', "frame-ancestors 'none'")
    if (isFromThisMachine(c, settings)) return next()
    return c.html(elsewherePage(providerName(c.req.param('provider'))), 403)
  })

  routes.get(page, (c) => {
    const provider = providerName(c.req.param('provider'))
    const target = returnSchema.parse(c.req.query())
    return c.html(whoPage({ ...target, provider, people: people.all() }))
  })

  routes.post(page, bodyLimit({ maxSize: MAX_FORM_BYTES }), async (c) => {
    const form = returnSchema.extend({ emailAddress: z.email().max(254) })
    const { emailAddress, redirect, challenge } = form.parse(await c.req.parseBody())
    const email = emailKey(emailAddress)
    const person =
      people.byEmail(email) ?? openAccount(context, { email, name: null, passwordHash: null })
    const target = new URL(redirect)
    const ticket = tickets.make({ personId: person.id, lifeMs: TICKET_LIFE_MS, challenge })
    target.searchParams.set('ticket', ticket)
    return c.redirect(target.toString())
  })
  return routes
}
