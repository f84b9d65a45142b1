import { Hono } from 'hono'
import { html } from 'hono/html'
import { z } from 'zod'
import type { ServerContext } from '../context'
import { openAccount } from './accounts'
import { emailKey } from './people'

const NAMES = { google: 'Google', apple: 'Apple' } as const

const provider = z.enum(['google', 'apple'])
// A ticket signs its holder in, so it only ever goes back to the app itself.
const redirect = z.url().refine((address) => {
  const { protocol, hostname } = new URL(address)
  return protocol === 'fendles:' || hostname === 'localhost'
})

/** Stands in for the single sign-on providers: a page on which one picks who to be. */
export function ssoRoutes(context: ServerContext) {
  const { people, sessions } = context
  const routes = new Hono()

  routes.get('/:provider', (c) => {
    const name = NAMES[provider.parse(c.req.param('provider'))]
    const target = redirect.parse(c.req.query('redirect'))
    return c.html(html`<!doctype html>
      <html lang="en">
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${name} on this machine</title>
        <style>
          body { font: 17px/1.5 system-ui; max-width: 22rem; margin: 4rem auto; padding: 0 1rem }
          button, input { font: inherit; width: 100%; box-sizing: border-box; margin: 0.25rem 0;
            padding: 0.7rem; border-radius: 0.6rem; border: 1px solid #c8cad4 }
        </style>
        <h1>Who are you?</h1>
        <p>This page stands in for ${name} while Fendles runs on this machine.</p>
        <form method="post">
          <input type="hidden" name="redirect" value="${target}" />
          ${people
            .all()
            .map(
              ({ email }) => html`<button name="emailAddress" value="${email}">${email}</button>`,
            )}
        </form>
        <form method="post">
          <input type="hidden" name="redirect" value="${target}" />
          <input name="emailAddress" type="email" required placeholder="Someone new: e-mail address" />
          <button>Continue</button>
        </form>
      </html>`)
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
