import { paths } from '@fendles/core/wire/paths'
import {
  ACCOUNT_DELETED_CODE,
  type CodeSent,
  checkCodeRequestSchema,
  passwordResetRequestSchema,
  SIGN_IN_NOW_CODE,
  type SignInAnswer,
  sendCodeRequestSchema,
  sessionRequestSchema,
  signInRequestSchema,
  signUpRequestSchema,
  ticketRequestSchema,
} from '@fendles/core/wire/signIn'
import type { HttpBindings } from '@hono/node-server'
import { type Context, Hono } from 'hono'
import { z } from 'zod'
import type { ServerContext } from '../context'
import { nextTurn } from '../jobs/nextTurn'
import { readBody } from '../readBody'
import { openAccount } from './accounts'
import type { Attempt } from './attempts'
import { callerNetwork, needsNoProof } from './callerNetwork'
import { QueueFullError } from './createFairQueue'
import type { Guess } from './guesses'
import { createPasswords } from './passwords'
import { emailKey, type Person } from './people'
import { tooManyTries } from './tooManyTries'

const MIN_PASSWORD_LENGTH = 8
const CODE_IN_OUTPUT =
  'Your code is shown in the window where the server runs. If somebody else runs it, ask them for the code.'
const KNOWN_DEVICE_SECONDS = 365 * 24 * 3600

const PURPOSE_OF_CODE = {
  sign_up: 'create an account',
  sign_in: 'sign in',
  reset: 'choose a new password',
}

const ALREADY_FINISHED: Partial<Record<string, string>> = {
  finished_sign_up: 'Your account is ready. Sign in to open it.',
  finished_sign_in: 'That code has already been used. Sign in again.',
  finished_reset: 'Your new password is saved. Sign in with it.',
}

export function authRoutes(context: ServerContext) {
  const { people, sessions, deviceTokens, tickets, tokens, attempts, guesses, settings } = context
  const passwords = createPasswords()
  const routes = new Hono<{ Bindings: HttpBindings }>()

  // Anybody can send hundreds of these requests at once without signing in. `nextTurn` lets other requests run in
  // between.
  routes.use('/auth/*', async (_c, next) => {
    await nextTurn()
    return next()
  })

  routes.onError((error, c) => {
    if (!(error instanceof QueueFullError)) throw error
    return tooManyTries(c, 1)
  })

  async function completeSignIn(c: Context, { id, userId, email, name }: Person) {
    const device = { sub: id, device: crypto.randomUUID() }
    const answer: SignInAnswer = {
      status: 'complete',
      session: sessions.start(userId),
      knownDevice: await tokens.sign('device', device, KNOWN_DEVICE_SECONDS),
      person: { id, emailAddress: email, fullName: name },
    }
    return c.json(answer)
  }

  function needsCode(c: Context, attempt: Omit<Attempt, 'id'>) {
    const answer: SignInAnswer = { status: 'needs_code', attemptId: attempts.start(attempt) }
    return c.json(answer)
  }

  function attemptGone(c: Context, attemptId: string) {
    const message = ALREADY_FINISHED[attempts.finishedKind(attemptId) ?? '']
    return message ? signInNow(c, message) : codeExpired(c)
  }

  /** Identifies who is guessing: the device if this person has signed in on it before, otherwise the network. */
  async function guesserOf(c: Context, person?: Person, knownDevice = ''): Promise<string> {
    const claims = await tokens.read('device', knownDevice)
    const isKnown = person !== undefined && claims?.sub === person.id
    return isKnown ? `device ${claims.device}` : callerNetwork(c, settings)
  }

  routes.post(paths.auth.signUp, async (c) => {
    const { emailAddress, password } = await readBody(c, signUpRequestSchema)
    const email = emailKey(emailAddress)
    if (!isAddress(email)) return noAddress(c)
    if (password.length < MIN_PASSWORD_LENGTH) return passwordTooShort(c)
    if (people.byEmail(email)) {
      return c.json({ error: 'email_taken', message: 'That address already has an account.' }, 422)
    }
    const passwordHash = await passwords.hash(password, `nobody at ${callerNetwork(c, settings)}`)
    return needsCode(c, { kind: 'sign_up', email, passwordHash })
  })

  routes.post(paths.auth.signIn, async (c) => {
    const { emailAddress, password, knownDevice } = await readBody(c, signInRequestSchema)
    const email = emailKey(emailAddress)
    const person = people.byEmail(email)
    const guesser = await guesserOf(c, person, knownDevice)
    const guess: Guess = { what: 'password', email, guesser }
    const wait = guesses.take(guess)
    if (wait > 0) return tooManyTries(c, wait)
    // Sign-ins with unknown e-mail addresses wait in a separate queue, so that a flood of them doesn't delay people on
    // the same network. Response times can then reveal whether an address has an account, but so does signing up.
    const queueName = person ? guesser : `nobody at ${guesser}`
    const isRight = await passwords.match(password, person?.passwordHash ?? null, queueName)
    // Read again, because the account or the password may have changed while the password was being checked.
    const owner = isRight ? people.byEmail(email) : undefined
    if (!owner || owner.passwordHash !== person?.passwordHash) {
      const message = 'That address and password don’t match.'
      return c.json({ error: 'wrong_password', message }, 422)
    }
    guesses.right(guess)
    if (!settings.signInCodes) return completeSignIn(c, owner)
    return needsCode(c, { kind: 'sign_in', email, passwordHash: owner.passwordHash })
  })

  routes.post(paths.auth.passwordReset, async (c) => {
    const { emailAddress } = await readBody(c, passwordResetRequestSchema)
    const email = emailKey(emailAddress)
    if (!isAddress(email)) return noAddress(c)
    return needsCode(c, { kind: 'reset', email, passwordHash: null })
  })

  routes.post(paths.auth.sendCode, async (c) => {
    const { attemptId, knownDevice } = await readBody(c, sendCodeRequestSchema)
    const attempt = attempts.find(attemptId)
    if (!attempt) return attemptGone(c, attemptId)
    const { kind, email } = attempt
    let guesser = await guesserOf(c, people.byEmail(email), knownDevice)
    // Somebody who has entered the right password isn't delayed by others on the same network who haven't.
    if (kind === 'sign_in') guesser += ' with the password'
    // Otherwise, a stranger could request so many codes that the real person can't find theirs in the output.
    const wait = guesses.take({ what: 'new code', email, guesser })
    if (wait > 0) return tooManyTries(c, wait)
    const code = attempts.newCode(attempt.id)
    console.log(`Code for ${email} to ${PURPOSE_OF_CODE[kind]}: ${code}`)
    const isShown = kind === 'sign_up' && needsNoProof(c, settings)
    const answer: CodeSent = isShown
      ? { message: 'Fendles runs on this machine and sends no mail. Your code:', code }
      : { message: CODE_IN_OUTPUT, code: null }
    return c.json(answer)
  })

  routes.post(paths.auth.checkCode, async (c) => {
    const { attemptId, code, newPassword = '' } = await readBody(c, checkCodeRequestSchema)
    const attempt = attempts.find(attemptId)
    if (!attempt) return attemptGone(c, attemptId)
    const { kind, email, passwordHash } = attempt
    if (kind === 'reset' && newPassword.length < MIN_PASSWORD_LENGTH) return passwordTooShort(c)
    if (!attempts.codeIsUsable(attempt.id)) {
      const message = 'That code no longer works. Get a new one.'
      return c.json({ error: 'wrong_code', message }, 422)
    }
    if (!attempts.codeIsRight(attempt.id, code)) {
      return c.json({ error: 'wrong_code', message: 'That code doesn’t match.' }, 422)
    }
    guesses.forgetNewCodes(email)
    const newHash = kind === 'reset' ? await passwords.hash(newPassword, email) : null

    const existingPerson = people.byEmail(email)
    if (kind === 'sign_up' && existingPerson) {
      return signInNow(c, 'That address already has an account. Sign in with its password.')
    }
    if (kind !== 'sign_up' && !existingPerson) {
      return c.json({ error: 'no_account', message: 'That address has no account yet.' }, 422)
    }
    // Several requests with the right code may get this far at once. Only the first one succeeds.
    if (!attempts.finish(attempt.id)) return attemptGone(c, attemptId)
    if (!existingPerson) {
      return completeSignIn(c, openAccount(context, { email, name: null, passwordHash }))
    }
    // The password was changed after it was entered for this sign-in.
    if (kind === 'sign_in' && existingPerson.passwordHash !== passwordHash) {
      return codeExpired(c)
    }
    if (newHash) {
      people.setPassword(existingPerson.id, newHash)
      sessions.endAllOf(existingPerson.userId)
      deviceTokens.revoke(existingPerson.userId)
    }
    return completeSignIn(c, existingPerson)
  })

  routes.post(paths.auth.ticket, async (c) => {
    const { ticket, verifier } = await readBody(c, ticketRequestSchema)
    const person = people.byId(tickets.use(ticket, verifier) ?? '')
    if (person) return completeSignIn(c, person)
    const message = 'This sign-in link has already been used.'
    return c.json({ error: 'ticket_used', message }, 422)
  })

  routes.post(paths.auth.token, async (c) => {
    const { session } = await readBody(c, sessionRequestSchema)
    const token = await sessions.token(session)
    if (token) return c.json(token)
    return sessions.isOfDeletedAccount(session)
      ? c.json({ error: ACCOUNT_DELETED_CODE, message: 'This account was deleted.' }, 401)
      : c.json({ error: 'signed_out', message: 'Sign in again.' }, 401)
  })

  routes.post(paths.auth.signOut, async (c) => {
    const { session } = await readBody(c, sessionRequestSchema)
    sessions.end(session)
    return c.json({})
  })

  return routes
}

const isAddress = (email: string) => z.email().safeParse(email).success

function noAddress(c: Context) {
  return c.json({ error: 'no_address', message: 'That isn’t an email address.' }, 422)
}

function codeExpired(c: Context) {
  return c.json({ error: 'attempt_gone', message: 'That code has expired. Start again.' }, 404)
}

function signInNow(c: Context, message: string) {
  return c.json({ error: SIGN_IN_NOW_CODE, message }, 409)
}

function passwordTooShort(c: Context) {
  const message = `Choose a password of at least ${MIN_PASSWORD_LENGTH} characters.`
  return c.json({ error: 'password_too_short', message }, 422)
}
