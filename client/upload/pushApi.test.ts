import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { withAppBuild } from '../sync/api'
import { createFetchPushApi } from './pushApi'
import { PushHttpError, PushResponseError, PushTimeoutError } from './pushErrors'

const results = [{ opId: newId(), result: 'applied' }]

function pushTo(answer: Response) {
  const requests: Request[] = []
  const api = withAppBuild({
    baseUrl: 'https://fendles.test',
    getHeaders: async () => ({ authorization: 'Bearer secret' }),
    build: 'ios/412',
    fetch: async (url, options) => {
      requests.push(new Request(url, options))
      return answer
    },
  })
  const result = createFetchPushApi(api).push([], new AbortController().signal)
  return { requests, result }
}

test("a push sends the account and the app's build, and returns the results", async () => {
  const { requests, result } = pushTo(Response.json({ results }))
  expect(await result).toEqual(results)
  const [request] = requests
  expect(request?.url).toBe('https://fendles.test/v1/sync/push')
  expect(Object.fromEntries(request?.headers ?? [])).toEqual({
    authorization: 'Bearer secret',
    'content-type': 'application/json',
    'x-fendles-build': 'ios/412',
  })
  expect(await request?.json()).toEqual({ ops: [] })
})

test.each([
  [
    'an error status',
    new Response('x'.repeat(400), { status: 500 }),
    new PushHttpError(500, `Push failed with 500: ${'x'.repeat(300)}`),
  ],
  ['a response that isn’t JSON', new Response('<html>'), new PushResponseError()],
  ['a response without results', Response.json({ results: 5 }), new PushResponseError()],
])('a push fails after %s', async (_, answer, error) => {
  await expect(pushTo(answer).result).rejects.toEqual(error)
})

test('a timeout error gives the time in seconds', () => {
  const seconds = [30_000, 7500].map((ms) => new PushTimeoutError(ms).message.match(/[\d.]+ /)?.[0])
  expect(seconds).toEqual(['30 ', '7.5 '])
})
