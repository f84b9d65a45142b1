import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { newId } from '@fendles/core/ids/recordId'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { Sql } from '@fendles/core/schema/sql'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { liveTranscriptionSchema } from '@fendles/core/wire/liveTranscription'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestProvider, type TestProvider } from './ai/testProvider'
import { openTestAccount } from './operations/testAccount'
import { ownBucket } from './sync/buckets'
import { startTestServer, type TestServer } from './testServer'
import { LIVE_SPEECH_PATH } from './transcription/liveTranscription'

let server: TestServer
let provider: TestProvider
beforeAll(async () => {
  provider = await startTestProvider()
  server = await startTestServer({ transcriber: provider.settings })
})
afterAll(async () => {
  await server.stop()
  provider.stop()
})

// Limits such as `5 * 80` are five times what the server usually takes, in milliseconds.

test('300 devices that request a large library and never read the response don’t block other requests', async () => {
  const anna = await openTestAccount(server)
  const { db } = server.context
  db.prepare(Sql`WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 20000)
    INSERT INTO sync_log (bucket, priority, op, object_type, object_id, data)
    SELECT ?, 2, 'PUT', 'items', i, ? FROM n`).run(
    ownBucket(anna.userId, 2),
    JSON.stringify({ content: 'word '.repeat(60) }),
  )
  const { token } = await (await anna.ask(paths.sync.token, { method: 'POST', body: {} })).json()
  const request = [
    'POST /sync-engine/sync/stream HTTP/1.1',
    'host: localhost',
    `authorization: Token ${token}`,
    'content-length: 2',
  ]
  const sockets: Socket[] = []
  const longest = await longestWait(async () => {
    for (let device = 0; device < 300; device++) {
      const socket = connectToServer()
      socket.write(`${request.join('\r\n')}\r\n\r\n{}`)
      sockets.push(socket)
    }
    await Promise.all(sockets.map((socket) => once(socket, 'readable')))
  })
  for (const socket of sockets) socket.destroy()
  expect(longest).toBeLessThan(5 * 80)
})

const openSocket = (address: string) =>
  `GET ${address} HTTP/1.1\r\nhost: localhost\r\nconnection: upgrade\r\nupgrade: websocket\r\n` +
  'sec-websocket-version: 13\r\nsec-websocket-key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n'
const OPEN_SOCKET = openSocket(paths.note.live)
const GET = 'GET /v1/me HTTP/1.1\r\nhost: a\r\n\r\n'

test.each([
  ['pings', OPEN_SOCKET, Buffer.from([0x89, 0x80, 0, 0, 0, 0]), false],
  ['requests', GET, Buffer.from(GET), true],
])(
  'a flood of %s on one signed-out connection doesn’t block other requests',
  async (_of, first, one, isClosed) => {
    const flood = Buffer.concat(Array.from({ length: 3_000_000 / one.length }, () => one))
    async function sendFlood(): Promise<void> {
      const socket = connectToServer().on('error', () => {})
      socket.write(first)
      await once(socket, 'data')
      socket.write(flood)
      await setTimeout(2000)
      expect(socket.destroyed).toBe(isClosed)
      socket.destroy()
    }
    // Only the second flood is measured. The first takes ten times as long, because the code isn't compiled yet.
    await sendFlood()
    expect(await longestWait(sendFlood)).toBeLessThan(5 * 40)
  },
)

test('20,000 tiny pieces of speech sent at once don’t block other requests', async () => {
  const anna = await server.person('anna')
  await anna.allowAi()
  const answer = await anna.ask(paths.files.liveTranscription, { method: 'POST', body: {} })
  const { token } = liveTranscriptionSchema.parse(await answer.json())
  const soundOf = (length: number) =>
    frameOf([
      ...Buffer.from(
        JSON.stringify({
          message_type: 'input_audio_chunk',
          audio_base_64: Buffer.from(new Int16Array(length).fill(9999).buffer).toString('base64'),
          commit: false,
          sample_rate: TRANSCRIBE_SAMPLE_RATE,
        }),
      ),
    ])
  const seconds = Array<Buffer>(24).fill(soundOf(TRANSCRIBE_SAMPLE_RATE))
  const flood = Buffer.concat([...seconds, ...Array<Buffer>(20_000).fill(soundOf(1))])
  const socket = connectToServer()
  socket.write(openSocket(`${LIVE_SPEECH_PATH}?token=${token}`))
  await once(socket, 'data')
  const longest = await longestWait(async () => {
    socket.write(flood)
    await setTimeout(2000)
  })
  socket.destroy()
  expect(longest).toBeLessThan(5 * 40)
})

test('50,000 cursor positions sent at once for an open note don’t block other requests', async () => {
  const { open, move } = await openLiveNote()
  const socket = await open()
  const moves = Buffer.concat(
    Array.from({ length: 50_000 }, (_, count) => move({ client: 1, count })),
  )
  const longest = await longestWait(async () => {
    socket.write(moves)
    await setTimeout(1000)
  })
  expect(socket.destroyed).toBe(false)
  socket.destroy()
  expect(longest).toBeLessThan(5 * 60)
})

test.each([
  ['cursor positions', ''],
  ['the longest possible messages', 'x'.repeat(14_000)],
  ['sign-ins to other notes', null],
])('%s from 150 windows of one person don’t block other requests', async (_what, more) => {
  const { open, move, signIn } = await openLiveNote()
  const sockets: Socket[] = []
  const longest = await longestWait(async () => {
    for (let window = 0; window < 150; window++) sockets.push(await open())
    for (let count = 1; count <= 20; count++) {
      for (const [client, socket] of sockets.entries()) {
        if (socket.destroyed) continue
        socket.write(more === null ? signIn(newId()) : move({ client, count, more }))
      }
      await setTimeout(50)
    }
  })
  const stillOpen = sockets.filter((socket) => !socket.destroyed)
  for (const socket of stillOpen) socket.destroy()
  // Each person can have at most 30 connections.
  expect(stillOpen).toHaveLength(30)
  expect(longest).toBeLessThan(5 * 60)
})

const POST = `POST ${paths.sync.push} HTTP/1.1\r\nhost: a\r\ntransfer-encoding: chunked\r\n\r\n`
const BYTE = '1\r\nx\r\n'

test.each([
  ['long requests that arrive byte by byte', POST + BYTE.repeat(200_000)],
  [
    'many short requests that arrive byte by byte',
    `${POST}${BYTE.repeat(400)}0\r\n\r\n`.repeat(500),
  ],
])('%s don’t block other requests', async (_what, flood) => {
  const longest = await longestWait(async () => {
    const ended = Array.from({ length: 20 }, () => {
      const socket = connectToServer().on('error', () => {})
      socket.write(flood)
      return new Promise((resolve) => socket.resume().once('close', resolve))
    })
    await Promise.all(ended)
  })
  expect(longest).toBeLessThan(100)
})

test('300 strangers who try to sign in don’t block other requests', async () => {
  const signIn = (_: unknown, index: number) => {
    const body = { emailAddress: `${index}@example.test`, password: 'long enough' }
    return fetch(server.url + paths.auth.signIn, { method: 'POST', body: JSON.stringify(body) })
  }
  const longest = await longestWait(async () => {
    const answers = await Promise.all(Array.from({ length: 300 }, signIn))
    expect(answers.at(-1)?.status).toBe(429)
  })
  expect(longest).toBeLessThan(5 * 40)
})

test.each(['//', 'http://['])(
  'survives a WebSocket request for the invalid address %j',
  async (address) => {
    const socket = connectToServer()
    socket.write(
      `GET ${address} HTTP/1.1\r\nhost: x\r\nconnection: upgrade\r\nupgrade: websocket\r\n\r\n`,
    )
    const [answer] = await once(socket, 'data')
    expect(String(answer)).toContain('404')
  },
)

/**
 * Creates a note. `open` opens it in one more window and returns the window's socket. `signIn` and
 * `move` return messages to send over such a socket: `move` reports a new cursor position.
 */
async function openLiveNote() {
  const anna = await openTestAccount(server)
  const id = await anna.note('Milk')
  const { authorization = '' } = await anna.getHeaders()
  const token = Buffer.from(authorization.replace('Bearer ', ''))
  const nameOf = (noteId: string) => [noteId.length, ...Buffer.from(noteId)]
  const signIn = (noteId: string) =>
    frameOf(nameOf(noteId), [2, 0, ...numberOf(token.length)], token)
  return {
    signIn,
    async open(): Promise<Socket> {
      const socket = connectToServer()
      socket.on('error', () => {})
      socket.write(OPEN_SOCKET)
      await once(socket, 'data')
      socket.write(signIn(id))
      await Promise.race([once(socket, 'data'), once(socket, 'close')])
      return socket.resume()
    },
    move({ client, count, more = '' }: { client: number; count: number; more?: string }): Buffer {
      const state = Buffer.from(JSON.stringify({ more }))
      const header = [1, ...numberOf(client), ...numberOf(count), ...numberOf(state.length)]
      return frameOf(nameOf(id), [1, ...numberOf(header.length + state.length), ...header], state)
    },
  }
}

/** Encodes a number as in the messages of devices: seven bits per byte. */
function numberOf(value: number): number[] {
  return value < 128 ? [value] : [(value % 128) | 128, ...numberOf(value >> 7)]
}

function connectToServer(): Socket {
  return connect(Number(new URL(server.url).port), 'localhost')
}

/** A WebSocket message as sent by a device, with a mask of zeros. */
function frameOf(...parts: (number[] | Buffer)[]): Buffer {
  const message = Buffer.concat(parts.map((part) => Buffer.from(part)))
  const { length } = message
  const size = length < 126 ? [length | 128] : [126 | 128, length >> 8, length % 256]
  return Buffer.concat([Buffer.from([0x82, ...size, 0, 0, 0, 0]), message])
}
