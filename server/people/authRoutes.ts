import { type Context, Hono } from 'hono'
import { z } from 'zod'
import type { ServerContext } from '../context'
import { readBody } from '../readBody'
import { openAccount } from './accounts'
import { hashPassword, passwordMatches } from './passwords'
import { emailKey, type Person } from './people'

const SHORTEST_PASSWORD = 8

const withAddress = z.object({ emailAddress: z.string().max(254) })
const withPassword = withAddress.extend({ password: z.string().max(1000) })

/** What the app's sign-in screens ask of their authentication service. */
export function authRoutes(context: ServerContext) {
  const { people, sessions, deviceTokens, attempts, guesses, settings } = context
  const routes = new Hono()

  const signedIn = (c: Context, { userId, email, name }: Person) =>
    c.json({
      status: 'complete',
      session: sessions.start(userId),
      person: { id: userId, emailAddress: email, fullName: name },
    })

  const sendsCode = (c: Context, attempt: { id: string; email: string }) => {
    attempts.sendCode(attempt)
    return c.json({ status: 'needs_code', attemptId: attempt.id })
  }

  routes.post('/sign-up', async (c) => {
    const { emailAddress, password } = await readBody(c, withPassword)
    const email = emailKey(emailAddress)
    if (!isAddress(email)) return noAddress(c)
    if (password.length < SHORTEST_PASSWORD) return passwordTooShort(c)
    if (people.byEmail(email)) {
      return c.json({ error: 'email_taken', message: 'That address already has an account.' }, 422)
    }
    const passwordHash = await hashPassword(password)
    return sendsCode(c, { id: attempts.start({ kind: 'sign_up', email, passwordHash }), email })
  })

  routes.post('/sign-in', async (c) => {
    const { emailAddress, password } = await readBody(c, withPassword)
    const email = emailKey(emailAddress)
    const wait = guesses.take(email)
    if (wait > 0) return tooManyTries(c, wait)
    const person = people.byEmail(email)
    if (!(await passwordMatches(password, person?.passwordHash ?? null)) || !person) {
      const message = 'That address and password don’t match.'
      return c.json({ error: 'wrong_password', message }, 422)
    }
    guesses.right(email)
    if (!settings.signInCodes) return signedIn(c, person)
    return sendsCode(c, {
      id: attempts.start({ kind: 'sign_in', email, passwordHash: null }),
      email,
    })
  })

  routes.post('/password-reset', async (c) => {
    const { emailAddress } = await readBody(c, withAddress)
    const email = emailKey(emailAddress)
    if (!isAddress(email)) return noAddress(c)
    const id = attempts.start({ kind: 'reset', email, passwordHash: null })
    // The answer is the same for an unknown address, so that it doesn't tell who has an account.
    if (people.byEmail(email)) attempts.sendCode({ id, email })
    return c.json({ status: 'needs_code', attemptId: id })
  })

  routes.post('/attempts/:id/send-code', (c) => {
    const attempt = attempts.find(c.req.param('id'))
    if (!attempt) return attemptGone(c)
    if (attempt.kind === 'reset' && !people.byEmail(attempt.email)) {
      return c.json({ status: 'needs_code', attemptId: attempt.id })
    }
    return sendsCode(c, attempt)
  })

  routes.post('/attempts/:id/check-code', async (c) => {
    const body = await readBody(
      c,
      z.object({ code: z.string().max(20), newPassword: z.string().max(1000).optional() }),
    )
    const attempt = attempts.find(c.req.param('id'))
    if (!attempt) return attemptGone(c)
    if (attempt.kind === 'reset' && (body.newPassword ?? '').length < SHORTEST_PASSWORD) {
      return passwordTooShort(c)
    }
    const guessing = `code for ${attempt.email}`
    const wait = guesses.take(guessing)
    if (wait > 0) return tooManyTries(c, wait)
    if (!attempts.codeIsRight(attempt.id, body.code)) {
      return c.json({ error: 'wrong_code', message: 'That code doesn’t match.' }, 422)
    }
    guesses.right(guessing)
    const newHash = body.newPassword ? await hashPassword(body.newPassword) : null
    attempts.finish(attempt.id)
    const { email, passwordHash } = attempt
    const person =
      people.byEmail(email) ??
      (attempt.kind === 'sign_up'
        ? openAccount(context, { email, name: null, passwordHash })
        : undefined)
    if (!person) return attemptGone(c)
    if (attempt.kind === 'reset' && newHash) {
      people.setPassword(person.userId, newHash)
      sessions.endAllOf(person.userId)
      deviceTokens.revoke(person.userId)
    }
    return signedIn(c, person)
  })

  routes.post('/ticket', async (c) => {
    const { ticket } = await readBody(c, z.object({ ticket: z.string() }))
    const userId = sessions.useTicket(ticket)
    const person = userId ? people.byId(userId) : undefined
    if (!person) {
      return c.json(
        { error: 'ticket_used', message: 'This sign-in link has already been used.' },
        422,
      )
    }
    return signedIn(c, person)
  })

  routes.post('/token', async (c) => {
    const { session } = await readBody(c, z.object({ session: z.string() }))
    const token = await sessions.token(session)
    return token ? c.json(token) : c.json({ error: 'signed_out', message: 'Sign in again.' }, 401)
  })

  routes.post('/sign-out', async (c) => {
    const { session } = await readBody(c, z.object({ session: z.string() }))
    sessions.end(session)
    return c.json({})
  })

  return routes
}

const isAddress = (email: string) => z.email().safeParse(email).success

function noAddress(c: Context) {
  return c.json({ error: 'no_address', message: 'That isn’t an e-mail address.' }, 422)
}

function passwordTooShort(c: Context) {
  const message = `Choose a password of at least ${SHORTEST_PASSWORD} characters.`
  return c.json({ error: 'password_too_short', message }, 422)
}

function tooManyTries(c: Context, seconds: number) {
  c.header('retry-after', String(seconds))
  const message = `Too many tries. Wait ${seconds} ${seconds === 1 ? 'second' : 'seconds'}.`
  return c.json({ error: 'too_many_tries', message }, 429)
}

function attemptGone(c: Context) {
  return c.json({ error: 'attempt_gone', message: 'That code has run out. Start again.' }, 404)
}
