import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { type IncomingMessage, request } from 'node:http'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { sha256Hex } from '@fendles/core/ids/digests'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'

const anna = { emailAddress: 'Anna@example.test', password: 'plum tart' }

let server: TestServer
let output: string[]

beforeEach(async () => {
  output = []
  vi.spyOn(console, 'log').mockImplementation((line) => void output.push(line))
  server = await startTestServer({ sample: true })
})

afterEach(async () => {
  vi.useRealTimers()
  await server.stop()
  vi.restoreAllMocks()
})

test('signs up with a code, signs in with the password, and signs out', async () => {
  const attempt = await startAttempt(paths.auth.signUp, anna)
  expect((await post(paths.auth.checkCode, { ...attempt, code: 'nope' })).error).toBe('wrong_code')
  const { person } = await post(paths.auth.checkCode, attempt)

  const signedIn = await post(paths.auth.signIn, { ...anna, emailAddress: 'anna@EXAMPLE.test' })
  expect(signedIn.person).toEqual(person)
  const { token } = await post(paths.auth.token, { session: signedIn.session })
  expect(await statusOf(paths.me.person, token)).toBe(200)

  await post(paths.auth.signOut, { session: signedIn.session })
  expect(await statusOf(paths.me.person, token)).toBe(401)
  expect((await post(paths.auth.token, { session: signedIn.session })).error).toBe('signed_out')
})

test('makes password guessers wait, without delaying devices on which the account’s owner has signed in before', async () => {
  const { knownDevice } = await signUp()
  // Fixes the time, so that slow machines don't change the result.
  vi.useFakeTimers({ toFake: ['Date'] })
  const signIn = async (details: object) =>
    (await post(paths.auth.signIn, { ...anna, ...details })).error
  const guess = () => signIn({ password: 'a guess' })
  const answers = [await guess(), await guess(), await guess(), await guess(), await guess()]
  expect(answers).toEqual([...Array(4).fill('wrong_password'), 'too_many_tries'])
  vi.setSystemTime(Date.now() + 1000)
  expect([await guess(), await guess()]).toEqual(['wrong_password', 'too_many_tries'])
  vi.setSystemTime(Date.now() + 1000)
  expect(await signIn({})).toBe('too_many_tries')

  expect(await signIn({ emailAddress: 'nobody@example.test' })).toBe('wrong_password')
  expect(await signIn({ knownDevice })).toBeUndefined()
  const { knownDevice: evas } = await signUp({ ...anna, emailAddress: 'eva@example.test' })
  expect(await signIn({ knownDevice: evas })).toBe('too_many_tries')
})

test.each([
  ['a proxy in the settings tells callers apart', ['127.0.0.0/8'], undefined],
  ['no other caller can pretend to be somebody else', ['198.51.100.1'], 'too_many_tries'],
])('%s', async (_proxy, proxies, error) => {
  await signUp()
  server.context.settings.proxies = proxies
  vi.useFakeTimers({ toFake: ['Date'] })
  const signIn = async (from: string, password = anna.password) => {
    const headers = { 'content-type': 'application/json', 'x-forwarded-for': from }
    const { body } = await ask(paths.auth.signIn, JSON.stringify({ ...anna, password }), headers)
    return JSON.parse(body).error
  }
  // The stranger sends a different address each time, and the proxy adds the real one, sometimes with its port.
  for (let guess = 0; guess < 4; guess++) {
    expect(await signIn(`192.0.2.${guess}, 203.0.113.7:471${guess}`, 'a guess')).toBe(
      'wrong_password',
    )
  }
  expect(await signIn('192.0.2.9, 203.0.113.7', 'a guess')).toBe('too_many_tries')
  expect(await signIn('198.51.100.2')).toBe(error)
})

test('setting the server’s clock back doesn’t make anybody wait longer after a wrong password', async () => {
  await signUp()
  vi.useFakeTimers({ toFake: ['Date'] })
  const signIn = async (password: string) =>
    (await post(paths.auth.signIn, { ...anna, password })).error
  expect(await signIn('a typo')).toBe('wrong_password')
  vi.setSystemTime(Date.now() - 3600_000)
  expect(await signIn(anna.password)).toBeUndefined()
})

test('limits password guesses even if they are sent at the same time', async () => {
  await signUp()
  const guesses = Array.from({ length: 12 }, (_, guess) =>
    post(paths.auth.signIn, { ...anna, password: `guess ${guess}` }),
  )
  const answers = (await Promise.all(guesses)).map(({ error }) => error)
  expect(answers.filter((error) => error === 'wrong_password')).toHaveLength(4)
})

test('requires a code in addition to the password if sign-in codes are on', async () => {
  await signUp()
  server.context.settings.signInCodes = true
  const first = await startAttempt(paths.auth.signIn, anna)
  expect(first).toMatchObject({ status: 'needs_code', session: undefined })
  const code = await newCode(first.attemptId)
  // The first code stopped working when another one was sent.
  expect((await post(paths.auth.checkCode, first)).error).toBe('wrong_code')
  const answer = await post(paths.auth.checkCode, { ...first, code: ` ${code.replace(' ', '-')} ` })
  expect(answer.status).toBe('complete')
})

test('rejects the right code after five wrong ones', async () => {
  const attempt = await startAttempt(paths.auth.signUp, anna)
  vi.useFakeTimers({ toFake: ['Date'] })
  for (let guess = 0; guess < 5; guess++) {
    await post(paths.auth.checkCode, { ...attempt, code: 'nope' })
    vi.setSystemTime(Date.now() + 10_000)
  }
  expect((await post(paths.auth.checkCode, attempt)).error).toBe('wrong_code')
})

test('a code works for a day, because somebody else may have to read it out', async () => {
  const attempt = await startAttempt(paths.auth.signUp, anna)
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(Date.now() + 23 * 3600_000)
  await startAttempt(paths.auth.passwordReset, anna)
  expect((await post(paths.auth.checkCode, attempt)).status).toBe('complete')
})

test('says that an expired code no longer works, and doesn’t count it as a wrong guess', async () => {
  const attempt = await startAttempt(paths.auth.signUp, anna)
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(Date.now() + 25 * 3600_000)
  for (let tries = 0; tries < 5; tries++) {
    const { message } = await post(paths.auth.checkCode, attempt)
    expect(message).toBe('That code no longer works. Get a new one.')
  }
  const code = await newCode(attempt.attemptId)
  expect((await post(paths.auth.checkCode, { ...attempt, code })).status).toBe('complete')
})

test('strangers can’t flood the output with codes, or delay somebody with the password, a code or a known device', async () => {
  const { knownDevice } = await signUp()
  server.context.settings.signInCodes = true
  vi.useFakeTimers({ toFake: ['Date'] })
  const reset = { ...(await startAttempt(paths.auth.passwordReset, anna)), newPassword: 'plum pie' }
  const { attemptId } = await post(paths.auth.passwordReset, anna)
  const requestCode = async (details = {}) =>
    (await post(paths.auth.sendCode, { attemptId, ...details })).error
  for (let code = 0; code < 3; code++) {
    expect(await requestCode()).toBeUndefined()
    for (let guess = 0; guess < 5; guess++) {
      await post(paths.auth.checkCode, { ...reset, attemptId, code: 'nope' })
    }
  }
  expect(await requestCode()).toBe('too_many_tries')
  expect(await requestCode({ knownDevice })).toBeUndefined()
  const signIn = await startAttempt(paths.auth.signIn, anna)
  expect((await post(paths.auth.checkCode, signIn)).status).toBe('complete')
  expect((await post(paths.auth.checkCode, reset)).status).toBe('complete')
})

test.each([
  ['a page on this machine', { origin: 'http://localhost:1' }, 'gets'],
  ['a program on this machine', {}, 'gets'],
  ['another site’s page', { origin: 'https://evil.test' }, 'doesn’t get'],
  ['a site whose domain points to this machine', { host: 'evil.test' }, 'doesn’t get'],
  ['a site whose address begins like ours', { host: '127.0.0.1.evil.test' }, 'doesn’t get'],
  ['somebody behind a proxy', { 'x-forwarded-for': '203.0.113.7' }, 'doesn’t get'],
  [
    'somebody behind a proxy that doesn’t forward their address',
    { via: '1.1 proxy' },
    'doesn’t get',
  ],
])('%s $2 the sign-up code in the answer', async (_from, headers, outcome) => {
  const { attemptId } = await post(paths.auth.signUp, anna)
  const { body } = await ask(paths.auth.sendCode, JSON.stringify({ attemptId }), {
    'content-type': 'application/json',
    ...headers,
  })
  expect(JSON.parse(body).code !== null).toBe(outcome === 'gets')
})

test.each([
  ['a proxy that closes each connection', 'close', {}],
  ['a proxy that adds no headers', '', {}],
  ['a proxy that passes all headers on', 'keep-alive', { publicUrl: 'https://notes.example.test' }],
  ['`ssh -R`, which passes all bytes on', 'keep-alive', { sample: false }],
])(
  'sends no sign-up code through %s, and refuses single sign-on',
  async (_forwarder, connection, settings) => {
    const { attemptId } = await post(paths.auth.signUp, anna)
    Object.assign(server.context.settings, settings)
    const headers = { 'content-type': 'application/json', connection }
    const sent = await ask(paths.auth.sendCode, JSON.stringify({ attemptId }), headers)
    expect(JSON.parse(sent.body).code).toBeNull()
    expect((await singleSignOn({ headers: { connection } })).status).toBe(403)
  },
)

test('an account with a password can’t be used without proof, even on this machine', async () => {
  const earlier = await startAttempt(paths.auth.signUp, { ...anna, password: 'cherry cake' })
  await signUp()
  expect((await post(paths.auth.checkCode, earlier)).message).toBe(
    'That address already has an account. Sign in with its password.',
  )
  const { attemptId } = await post(paths.auth.passwordReset, anna)
  expect((await post(paths.auth.sendCode, { attemptId })).code).toBeNull()
  expect((await singleSignOn({ emailAddress: anna.emailAddress })).status).toBe(403)
})

test('ends all earlier sessions and unfinished sign-ins when the password changes', async () => {
  const { session } = await signUp()
  server.context.settings.signInCodes = true
  const unfinished = await startAttempt(paths.auth.signIn, anna)
  server.context.settings.signInCodes = false
  const attempt = await startAttempt(paths.auth.passwordReset, anna)
  await post(paths.auth.checkCode, { ...attempt, newPassword: 'cherry cake' })
  expect((await post(paths.auth.token, { session })).error).toBe('signed_out')
  expect((await post(paths.auth.checkCode, unfinished)).error).toBe('attempt_gone')
  expect((await post(paths.auth.signIn, anna)).error).toBe('wrong_password')
  expect((await post(paths.auth.signIn, { ...anna, password: 'cherry cake' })).status).toBe(
    'complete',
  )
})

test.each([
  [paths.auth.signUp, 'Your account is ready. Sign in to open it.'],
  [paths.auth.signIn, 'That code has already been used. Sign in again.'],
  [paths.auth.passwordReset, 'Your new password is saved. Sign in with it.'],
])(
  'accepts a code for %s only once, and tells requests that come later what happened',
  async (path, message) => {
    if (path !== paths.auth.signUp) await signUp()
    server.context.settings.signInCodes = true
    const attempt = { ...(await startAttempt(path, anna)), newPassword: 'cherry cake' }
    const sent = Array.from({ length: 4 }, () => post(paths.auth.checkCode, attempt))
    const answers = (await Promise.all(sent)).map(({ status, message }) => status ?? message)
    expect(answers.sort()).toEqual([...Array(3).fill(message), 'complete'])
  },
)

test('rejects a password that was replaced while it was being checked', async () => {
  await signUp()
  const { people } = server.context
  const signingIn = post(paths.auth.signIn, anna)
  const spy = vi.spyOn(people, 'byEmail')
  await expect.poll(() => spy.mock.calls.length, { interval: 1 }).toBe(1)
  people.setPassword(people.byEmail(anna.emailAddress)?.id ?? '', 'another one')
  expect((await signingIn).error).toBe('wrong_password')
})

test('a sign-in ticket works only once', async () => {
  await server.person('anna')
  const id = server.context.people.byEmail('anna@example.test')?.id ?? idFrom('')
  const ticket = server.context.tickets.make({ personId: id, lifeMs: 1000 })
  expect((await post(paths.auth.ticket, { ticket })).person.id).toBe(id)
  expect((await post(paths.auth.ticket, { ticket })).error).toBe('ticket_used')
})

test.each([
  ['fendles://sso-callback', 302],
  ['http://localhost:8081/', 302],
  ['http://localhost:80@evil.test/', 400],
  ['javascript://localhost/%0aalert(1)', 400],
  ['https://evil.test/', 400],
  ['http://[', 400],
])('single sign-on that returns to %s gets the status %i', async (redirect, status) => {
  expect((await singleSignOn({ redirect })).status).toBe(status)
})

test.each([
  ['a page of another site', { origin: 'https://evil.test' }],
  ['a site whose domain points to this machine', { origin: 'http://evil.test', host: 'evil.test' }],
])('refuses single sign-on requests from %s', async (_from, headers) => {
  expect((await singleSignOn({ headers })).status).toBe(403)
})

test('the page for single sign-on can’t be embedded in other sites, and limits the size of its form', async () => {
  const page = paths.auth.singleSignOn('google')
  const { headers } = await fetch(server.url + page)
  expect(headers.get('content-security-policy')).toBe("frame-ancestors 'none'")
  expect((await ask(page, 'x'.repeat(10_001), { origin: server.url })).status).toBe(413)
})

test('a single sign-on ticket only works for the app that requested it', async () => {
  const ticketOf = async () => {
    const { location } = (await singleSignOn({ verifier: 'the app’s secret' })).headers
    return new URL(location ?? '').searchParams.get('ticket')
  }
  const stolen = { ticket: await ticketOf(), verifier: 'a guess' }
  expect((await post(paths.auth.ticket, stolen)).error).toBe('ticket_used')
  const valid = { ticket: await ticketOf(), verifier: 'the app’s secret' }
  expect((await post(paths.auth.ticket, valid)).person.emailAddress).toBe('eva@example.test')
})

test('deleting an account leaves no personal data behind, and its other devices learn that it was deleted', async () => {
  const { userId, ask } = await server.person('anna')
  await post(paths.auth.signIn, { ...anna, password: 'a wrong guess' })
  const diary = {
    opId: newId(),
    entity: 'item',
    entityId: newId(),
    op: 'upsert',
    payload: { content: 'Nobody but me may read this.', source: 'text' },
    clientUpdatedAt: new Date().toISOString(),
  }
  await ask(paths.sync.push, { method: 'POST', body: { ops: [diary] } })
  const traces = [userId, 'anna@example.test', diary.payload.content]
  const findTraces = () => {
    const stored = ['server.db', 'server.db-wal'].map((file) =>
      readFileSync(join(server.folder, file), 'latin1'),
    )
    return traces.filter((trace) => stored.some((text) => text.includes(trace)))
  }
  expect(findTraces()).toEqual(traces)

  const { sessions } = server.context
  const otherDevice = sessions.start(userId)
  const token = await sessions.token(sessions.start(userId))
  const headers = { authorization: `Bearer ${token?.token}`, 'content-type': 'application/json' }
  const spy = vi.spyOn(sessions, 'signedIn')
  // Half of this request is sent before the account is deleted, and the rest after it.
  const push = send(paths.sync.push, headers)
  const answer = once(push, 'response')
  push.write('{"ops":')
  await expect.poll(() => spy.mock.settledResults).toHaveLength(1)
  expect((await ask(paths.me.person, { method: 'DELETE' })).status).toBe(200)
  push.end(`[${JSON.stringify({ ...diary, opId: newId() })}]}`)
  expect((await answer)[0].statusCode).toBe(401)
  await expect.poll(findTraces).toEqual([])

  const renewToken = () => post(paths.auth.token, { session: otherDevice })
  expect((await renewToken()).error).toBe('account_deleted')
  await post(paths.auth.signOut, { session: otherDevice })
  expect((await renewToken()).error).toBe('signed_out')
})

type SsoRequest = {
  emailAddress?: string
  redirect?: string
  verifier?: string
  headers?: Record<string, string>
}

function singleSignOn({
  emailAddress = 'eva@example.test',
  redirect = 'http://localhost/',
  verifier = '',
  headers,
}: SsoRequest) {
  const form = { emailAddress, redirect, challenge: sha256Hex(verifier) }
  return ask(paths.auth.singleSignOn('google'), new URLSearchParams(form).toString(), {
    'content-type': 'application/x-www-form-urlencoded',
    origin: server.url,
    ...headers,
  })
}

/** Sends a request without `fetch`, which sets the host header itself and follows redirects. */
async function ask(path: string, body: string, headers: Record<string, string>) {
  const [answer] = (await once(send(path, headers).end(body), 'response')) as [IncomingMessage]
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) }
}

function send(path: string, headers: Record<string, string>) {
  const allHeaders = { connection: 'keep-alive', ...headers }
  return request(server.url + path, { method: 'POST', headers: allHeaders, agent: false })
}

async function signUp(person = anna) {
  return post(paths.auth.checkCode, await startAttempt(paths.auth.signUp, person))
}

async function startAttempt(path: string, details: object) {
  const { status, session, attemptId } = await post(path, details)
  return { status, session, attemptId, code: await newCode(attemptId) }
}

/** Reads the code from the server's output, as people do. */
async function newCode(attemptId: string) {
  await post(paths.auth.sendCode, { attemptId })
  return /^Code for .+: (.+)$/.exec(output.at(-1) ?? '')?.[1] ?? ''
}

async function post(path: string, body: object) {
  const answer = await fetch(server.url + path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  })
  return answer.json()
}

async function statusOf(path: string, token: string): Promise<number> {
  const headers = { authorization: `Bearer ${token}` }
  return (await fetch(server.url + path, { headers })).status
}
