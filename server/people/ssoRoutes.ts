/*
 * Serves the page on which people choose an account, and answers their choice with a ticket. A GET
 * checks the redirect and challenge in the query and lists the accounts. The form posts both back
 * with an email address; the POST checks them again, finds or opens the account and redirects with
 * a ticket in the URL. A check that runs before both handlers refuses callers who would have to
 * prove who they are.
 */
import { EMAIL_ADDRESS_MAX_LENGTH } from '@fendles/core/limits/limits'
import { paths } from '@fendles/core/wire/paths'
import { ssoProviderSchema } from '@fendles/core/wire/signIn'
import type { HttpBindings } from '@hono/node-server'
import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { csrf } from 'hono/csrf'
import { html } from 'hono/html'
import { z } from 'zod'
import type { ServerContext } from '../context'
import { type HtmlText, plainPage } from '../plainPage'
import { openAccount } from './accounts'
import { isOwnName, needsNoProof } from './callerNetwork'
import { emailKey } from './people'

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
 * only works for trying the sample library, and never for accounts with a password.
 */
export function ssoRoutes(context: ServerContext) {
  const { people, settings, tickets } = context
  const routes = new Hono<{ Bindings: HttpBindings }>()
  const page = paths.auth.singleSignOn(':provider')
  // `parse` throws for a provider that the schema doesn't list, so no page is ever made for an
  // unknown one.
  const providerName = (provider = '') => NAMES[ssoProviderSchema.parse(provider)]
  const refuse = (c: Context) => c.html(refusalPage(providerName(c.req.param('provider'))), 403)

  routes.use(page, csrf(), async (c, next) => {
    // Prevents clickjacking: another site could otherwise embed this page and trick people into clicking it.
    c.header('content-security-policy', "frame-ancestors 'none'")
    // The header is set before this choice, so the refusal page carries it too.
    return needsNoProof(c, settings) ? next() : refuse(c)
  })

  routes.get(page, (c) => {
    const provider = providerName(c.req.param('provider'))
    const target = returnSchema.parse(c.req.query())
    // Accounts with a password aren't offered, since the POST would refuse them.
    const withoutPassword = people.all().filter(({ passwordHash }) => passwordHash === null)
    return c.html(whoPage({ ...target, provider, people: withoutPassword }))
  })

  // The limit comes before the handler, so `parseBody` never has to read a huge form into memory.
  routes.post(page, bodyLimit({ maxSize: MAX_FORM_BYTES }), async (c) => {
    const form = returnSchema.extend({ emailAddress: z.email().max(EMAIL_ADDRESS_MAX_LENGTH) })
    const { emailAddress, redirect, challenge } = form.parse(await c.req.parseBody())
    const email = emailKey(emailAddress)
    const person =
      people.byEmail(email) ?? openAccount(context, { email, name: null, passwordHash: null })
    // The list leaves out accounts with a password, but the form accepts any address. This check
    // has to come before the ticket is made, or typing an address would be enough to get into such
    // an account.
    if (person.passwordHash !== null) return refuse(c)
    const target = new URL(redirect)
    // The challenge is stored with the ticket, and `use` later compares it with the hash of the
    // verifier. The ticket in the URL is therefore not enough on its own.
    const ticket = tickets.make({ personId: person.id, lifeMs: TICKET_LIFE_MS, challenge })
    target.searchParams.set('ticket', ticket)
    return c.redirect(target.toString())
  })
  return routes
}

const page = (content: HtmlText) => plainPage('Sign in to Fendles', content)

function whoPage(who: {
  provider: string
  people: { email: string; name: string | null }[]
  redirect: string
  challenge: string
}) {
  const { provider, people, redirect, challenge } = who
  const target = html`<input type="hidden" name="redirect" value="${redirect}" />
    <input type="hidden" name="challenge" value="${challenge}" />`
  return page(html`
    <h1>Who are you?</h1>
    <p>This page stands in for ${provider} while Fendles runs on this machine.</p>
    ${
      people.length > 0 &&
      html`<form method="post">
        ${target}
        ${people.map(
          ({ email, name }) =>
            html`<button class="person" name="emailAddress" value="${email}">
              ${name && html`${name}<br />`}<small>${email}</small>
            </button>`,
        )}
      </form>`
    }
    <form method="post">
      ${target}
      <label for="new">${people.length > 0 ? 'Someone new' : 'Your email address'}</label>
      <input id="new" name="emailAddress" type="email" required maxlength="${EMAIL_ADDRESS_MAX_LENGTH}"
        autocomplete="email" placeholder="name@example.com" />
      <button class="go">Continue</button>
    </form>`)
}

function refusalPage(provider: string) {
  return page(html`
    <h1>Use your email address</h1>
    <p>You can’t sign in with ${provider} here. Go back and choose email.</p>
    <p>If your account has no password yet, choose “Forgot password?” to set one.</p>`)
}
