import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'

vi.mock('expo/fetch', () => ({ fetch }))

let answerWith: RequestListener
let server: Server
let openChatSseStream: typeof import('./chatStream')['openChatSseStream']
let events: ChatStreamEvent[]

beforeAll(async () => {
  server = createServer((incoming, response) => answerWith(incoming, response))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  vi.stubEnv('EXPO_PUBLIC_API_URL', `http://127.0.0.1:${port}`)
  openChatSseStream = (await import('./chatStream')).openChatSseStream
})

beforeEach(() => {
  events = []
})

afterAll(() => {
  server.closeAllConnections()
  server.close()
  vi.unstubAllEnvs()
})

const ask = (signal?: AbortSignal) =>
  openChatSseStream('/v1/chat', {
    method: 'POST',
    body: '{}',
    signal,
    onEvent: (event) => events.push(event),
  })

const delta = (text: string) => `data: ${JSON.stringify({ type: 'delta', text })}`

test('receives complete events in order, however the network splits them', async () => {
  const stream = [
    `: hello\n\nevent: answer\r\n${delta('Crème')}\r\n\r\n`,
    'data: no JSON\n\ndata: {"type":"from a later version"}\n\n',
    delta(' brûlée'),
  ].join('')
  answerWith = async (_incoming, response) => {
    response.writeHead(200, { 'content-type': 'text/event-stream' })
    for (const byte of Buffer.from(stream)) {
      response.write(Buffer.of(byte))
      await new Promise(setImmediate)
    }
    response.end()
  }
  await ask()
  expect(events).toEqual([
    { type: 'delta', text: 'Crème' },
    { type: 'delta', text: ' brûlée' },
  ])
})

test.each([
  ['JSON', '{"error":"ai_consent_required"}', { error: 'ai_consent_required' }],
  ['plain text', 'Not now', 'Not now'],
  ['empty', '', undefined],
])('reports a refusal whose response is %s', async (_what, text, body) => {
  answerWith = (_incoming, response) => response.writeHead(403).end(text)
  const refusal = { name: 'ApiError', kind: 'http', status: 403, body }
  await expect(ask()).rejects.toMatchObject(refusal)
})

test('takes a hotel’s sign-in page for a missing connection', async () => {
  answerWith = (_incoming, response) =>
    response.writeHead(200, { 'content-type': 'text/html' }).end('<html>')
  await expect(ask()).rejects.toMatchObject({ name: 'ApiError', kind: 'network' })
})

test('delivers events while the answer is still arriving, until the person stops it', async () => {
  answerWith = (_incoming, response) => void response.writeHead(200).write(`${delta('Well')}\n\n`)
  const stop = new AbortController()
  const asked = expect(ask(stop.signal)).rejects.toMatchObject({ name: 'AbortError' })
  await expect.poll(() => events).toHaveLength(1)
  stop.abort()
  await asked
})
