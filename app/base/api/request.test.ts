import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { z } from 'zod'
import { setAppBuild, setTokenSource, TOKEN_TIMEOUT_MS } from './authHeaders'
import { fetchForLibrary, getRetiredBuildSnapshot, subscribeRetiredBuild } from './retiredBuild'

const answer = z.object({ words: z.string() })

let answerWith: RequestListener
let server: Server
let request: typeof import('./request')['request']

beforeAll(async () => {
  server = createServer((incoming, response) => answerWith(incoming, response))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  vi.stubEnv('EXPO_PUBLIC_API_URL', `http://127.0.0.1:${port}`)
  request = (await import('./request')).request
})

afterEach(() => {
  setTokenSource(null)
  setAppBuild(null)
  vi.useRealTimers()
})

afterAll(() => {
  server.closeAllConnections()
  server.close()
  vi.unstubAllEnvs()
})

test('sends the token and the build, and parses the response', async () => {
  setTokenSource({ getToken: async () => 'secret', dropToken: () => {} })
  setAppBuild('ios/412')
  let headers = {}
  answerWith = (incoming, response) => {
    headers = incoming.headers
    response.end('{"words":"hello","more":1}')
  }
  expect(await request('/v1/me', answer)).toEqual({ words: 'hello' })
  expect(headers).toMatchObject({
    authorization: 'Bearer secret',
    'x-fendles-build': 'ios/412',
    'x-fendles-code': '1',
  })
})

test.each([
  ['a refusal', 409, '{"error":"taken"}', { kind: 'http', status: 409, body: { error: 'taken' } }],
  ['a proxy page', 502, '<html>', { kind: 'http', status: 502, body: '<html>' }],
  ['a hotel’s sign-in page', 200, '<html>', { kind: 'network', status: null }],
  ['an unexpected format', 200, '{"words":1}', { kind: 'parse', status: 200 }],
  ['an empty response', 200, '', { kind: 'parse', status: 200 }],
])('throws an `ApiError` for %s', async (_what, status, body, error) => {
  const type = body === '<html>' ? 'text/html; charset=utf-8' : 'application/json'
  answerWith = (_incoming, response) =>
    response.writeHead(status, { 'content-type': type }).end(body)
  await expect(request('/v1/me', answer)).rejects.toMatchObject({ name: 'ApiError', ...error })
})

test('stops when cancelled and after the timeout, even in the middle of a response', async () => {
  answerWith = (_incoming, response) => void response.writeHead(200).write('{"words":')
  await expect(request('/v1/me', answer, { timeoutMs: 100 })).rejects.toMatchObject({
    message: '/v1/me did not answer in time',
    timedOut: true,
    abandoned: false,
  })
  const signal = AbortSignal.timeout(100)
  await expect(request('/v1/me', answer, { signal, timeoutMs: 0 })).rejects.toMatchObject({
    message: '/v1/me was stopped',
    timedOut: false,
    abandoned: true,
  })
})

test('doesn’t send a request that was already cancelled', async () => {
  const reached = vi.fn()
  answerWith = reached
  const signal = AbortSignal.abort()
  await expect(request('/v1/me', answer, { signal })).rejects.toMatchObject({ abandoned: true })
  expect(reached).not.toHaveBeenCalled()
})

test('times out while waiting for a token', async () => {
  vi.useFakeTimers()
  setTokenSource({ getToken: () => new Promise(() => {}), dropToken: () => {} })
  const rejection = expect(request('/v1/me', answer)).rejects.toMatchObject({
    message: 'Timed out after 10000ms retrieving the auth token',
  })
  await vi.advanceTimersByTimeAsync(TOKEN_TIMEOUT_MS)
  await rejection
})

test('drops the token only if our own server rejects it', async () => {
  const dropToken = vi.fn()
  setTokenSource({ getToken: async () => 'secret', dropToken })
  const refuse = async (body: string) => {
    answerWith = (_incoming, response) => response.writeHead(401).end(body)
    await expect(request('/v1/me', answer)).rejects.toMatchObject({ status: 401 })
    const { status } = await fetchForLibrary(`${process.env.EXPO_PUBLIC_API_URL}/v1/sync/push`)
    expect(status).toBe(401)
  }
  await refuse('<html>')
  expect(dropToken).not.toHaveBeenCalled()
  await refuse('{"error":"signed_out"}')
  expect(dropToken).toHaveBeenCalledTimes(2)
})

test('marks the build as retired only for the error "identity_not_linked" with status 403', async () => {
  const onRetired = vi.fn()
  subscribeRetiredBuild(onRetired)
  const refuse = async (status: number, error: string) => {
    answerWith = (_incoming, response) => response.writeHead(status).end(JSON.stringify({ error }))
    await expect(request('/v1/me', answer)).rejects.toMatchObject({ status })
    return getRetiredBuildSnapshot()
  }
  expect(await refuse(403, 'ai_consent_required')).toBe(false)
  expect(await refuse(401, 'identity_not_linked')).toBe(false)
  expect(await refuse(403, 'identity_not_linked')).toBe(true)
  await refuse(403, 'identity_not_linked')
  expect(onRetired).toHaveBeenCalledTimes(1)
})
