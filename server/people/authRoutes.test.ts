import { request } from 'node:http'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'

const anna = { emailAddress: 'Anna@example.test', password: 'plum tart' }

let server: TestServer
let output: string[]

beforeEach(async () => {
  output = []
  vi.spyOn(console, 'log').mockImplementation((line) => void output.push(line))
  server = await startTestServer()
})

afterEach(async () => {
  await server.stop()
  vi.restoreAllMocks()
})

test('a person signs up with a code, in again with the password, and out', async () => {
  const { attemptId } = await post('/auth/sign-up', anna)
  expect((await post(`/auth/attempts/${attemptId}/check-code`, { code: 'nope' })).error).toBe(
    'wrong_code',
  )
  const { person } = await post(`/auth/attempts/${attemptId}/check-code`, { code: lastCode() })

  const again = await post('/auth/sign-in', { ...anna, emailAddress: 'anna@EXAMPLE.test' })
  expect(again.person).toEqual(person)
  const { token } = await post('/auth/token', { session: again.session })
  expect(await statusOf('/v1/me', token)).toBe(200)

  await post('/auth/sign-out', { session: again.session })
  expect(await statusOf('/v1/me', token)).toBe(401)
  expect((await post('/auth/token', { session: again.session })).error).toBe('signed_out')
})

test('wrong passwords wait longer and longer, and say nothing about who has an account', async () => {
  await signUp()
  const answers = []
  for (let guess = 0; guess < 5; guess++) {
    answers.push((await post('/auth/sign-in', { ...anna, password: `guess ${guess}` })).error)
  }
  expect(answers).toEqual([...Array(4).fill('wrong_password'), 'too_many_tries'])
  expect((await post('/auth/sign-in', anna)).error).toBe('too_many_tries')
  const stranger = { ...anna, emailAddress: 'nobody@example.test' }
  expect((await post('/auth/sign-in', stranger)).error).toBe('wrong_password')
})

test('guesses that are sent all at once count like any others', async () => {
  await signUp()
  const guesses = Array.from({ length: 12 }, (_, guess) =>
    post('/auth/sign-in', { ...anna, password: `guess ${guess}` }),
  )
  const answers = (await Promise.all(guesses)).map(({ error }) => error)
  expect(answers.filter((error) => error === 'wrong_password')).toHaveLength(4)
})

test('with sign-in codes switched on, the password alone opens nothing', async () => {
  await signUp()
  server.context.settings.signInCodes = true
  const { status, attemptId, session } = await post('/auth/sign-in', anna)
  expect([status, session]).toEqual(['needs_code', undefined])
  const sent = lastCode()
  await post(`/auth/attempts/${attemptId}/send-code`, {})
  const check = (code: string) => post(`/auth/attempts/${attemptId}/check-code`, { code })
  expect((await check(sent)).error).toBe('wrong_code')
  expect((await check(` ${lastCode()} `)).status).toBe('complete')
})

test('a code is good for five tries', async () => {
  const { attemptId } = await post('/auth/sign-up', anna)
  const code = lastCode()
  for (let guess = 0; guess < 5; guess++) {
    server.context.guesses.right(`code for anna@example.test`)
    await post(`/auth/attempts/${attemptId}/check-code`, { code: 'nope' })
  }
  server.context.guesses.right(`code for anna@example.test`)
  expect((await post(`/auth/attempts/${attemptId}/check-code`, { code })).error).toBe('wrong_code')
})

test('a new password ends every session of before', async () => {
  const { session } = await signUp()
  const { attemptId } = await post('/auth/password-reset', anna)
  const reset = { code: lastCode(), newPassword: 'cherry cake' }
  await post(`/auth/attempts/${attemptId}/check-code`, reset)
  expect((await post('/auth/token', { session })).error).toBe('signed_out')
  expect((await post('/auth/sign-in', anna)).error).toBe('wrong_password')
  expect((await post('/auth/sign-in', { ...anna, password: 'cherry cake' })).status).toBe(
    'complete',
  )
})

test('a ticket signs in once', async () => {
  const { userId } = await server.person('anna')
  const ticket = server.context.sessions.ticket(userId)
  expect((await post('/auth/ticket', { ticket })).person.id).toBe(userId)
  expect((await post('/auth/ticket', { ticket })).error).toBe('ticket_used')
})

test.each([
  ['fendles://sso-callback', 302],
  ['http://localhost:8081/', 302],
  ['http://localhost:80@evil.test/', 400],
  ['javascript://localhost/%0aalert(1)', 400],
  ['https://evil.test/', 400],
])('single sign-on comes back to %s: %i', async (redirect, status) => {
  expect(await statusOfSso({ redirect, origin: server.url })).toBe(status)
})

test.each([
  ['a page of another site', { origin: 'https://evil.test' }],
  ['a site whose name leads here', { origin: 'http://evil.test', host: 'evil.test' }],
])('single sign-on takes nothing from %s', async (_from, headers) => {
  expect(await statusOfSso({ redirect: 'http://localhost/', ...headers })).toBe(403)
})

test('an account that is deleted leaves nothing behind', async () => {
  const { userId, ask } = await server.person('anna')
  const rows = (table: string, owner: string) =>
    server.context.db.prepare(`SELECT count(*) AS n FROM ${table} WHERE ${owner} = ?`).get(userId)
      ?.n
  expect(rows('categories', 'account')).toBe(1)
  expect((await ask('/v1/me', { method: 'DELETE' })).status).toBe(200)
  expect([
    rows('categories', 'account'),
    rows('people', 'user_id'),
    rows('sessions', 'user_id'),
    rows('sync_ops', 'substr(bucket, 1, 36)'),
  ]).toEqual([0, 0, 0, 0])
  expect((await ask('/v1/me')).status).toBe(401)
})

type SsoRequest = { redirect: string; origin: string; host?: string }

/** Not with fetch, which sets the host by itself. */
function statusOfSso({ redirect, ...headers }: SsoRequest): Promise<number | undefined> {
  const type = { 'content-type': 'application/x-www-form-urlencoded' }
  const options = { method: 'POST', headers: { ...type, ...headers } }
  return new Promise((resolve, reject) => {
    request(`${server.url}/auth/sso/google`, options, (answer) => {
      answer.resume()
      resolve(answer.statusCode)
    })
      .on('error', reject)
      .end(new URLSearchParams({ emailAddress: 'eva@example.test', redirect }).toString())
  })
}

async function signUp() {
  const { attemptId } = await post('/auth/sign-up', anna)
  return post(`/auth/attempts/${attemptId}/check-code`, { code: lastCode() })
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

const lastCode = () => output.at(-1)?.match(/\d{6}/)?.[0] ?? ''
