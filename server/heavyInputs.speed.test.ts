import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import * as Y from 'yjs'
import { base64, openTestWriter, writeLetters } from './notes/testWriter'
import {
  fendleOp,
  noteOp,
  openTestAccount,
  type TestAccount,
  thingOp,
} from './operations/testAccount'
import { ownBucket } from './sync/buckets'
import { startTestServer, type TestServer } from './testServer'
import { settled } from './testSettled'

const MB = 1_000_000

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

async function openAccount(): Promise<TestAccount> {
  const account = await openTestAccount(server)
  await account.allowAi()
  return account
}

const repeat = (line: (index: number) => string, length: number) => {
  let text = ''
  for (let index = 0; text.length < length; index++) text += line(index)
  return text
}

/** Milliseconds of processor time that each costs at once, and more than five times that is a fault. */
test.each([
  ['10,000 bookmarks', 120, repeat((n) => `- [Page ${n}](https://a.invalid/${n})\n`, 400_000)],
  ['20,000 lines with code', 40, repeat((n) => `Line ${n} runs \`npm test\` again\n`, 700_000)],
  ['code fences', 70, repeat(() => '```\ncode\n```\n', MB)],
  ['backticks', 60, repeat((n) => `${'`'.repeat(n % 1000)}a`, MB)],
  ['addresses without a blank', 60, repeat(() => 'https://a.invalid)', MB)],
  ['an address with 250,000 parameters', 120, `https://a.invalid/?${repeat(() => 'a=b&', MB)}`],
  ['apostrophes', 60, repeat(() => "a'", MB)],
  [
    'endless recipes',
    150,
    repeat((n) => {
      const ingredients = repeat((line) => `- ${line} g **eggs** ${line}\n`, 5000)
      const steps = repeat((line) => `1. Boil 2 eggs ${line} for 5 minutes at 90 °C.\n`, 15_000)
      return `# Eggs ${n}\n## Ingredients\n${ingredients}## Steps\n${steps}`
    }, 150_000),
  ],
  ['as much Chinese as a note can have', 110, repeat(() => '我们今天去公园散步', 1_330_000)],
])('nobody waits for a note of %s', async (_what, cost, content) => {
  const anna = await openAccount()
  const id = newId()
  const longest = await longestWait(async () => {
    await anna.push(noteOp(id, { content, source: 'text' }))
    await settled(server, anna)
    await anna.push(noteOp(id, { content: `${content}!`, contentBase: content }))
    await settled(server, anna)
  })
  expect(longest).toBeLessThan(5 * cost)
})

test('nobody waits for a pasted list of 2,000 tasks', async () => {
  const anna = await openAccount()
  const id = newId()
  await anna.push(noteOp(id, { content: 'Buy', source: 'text' }))
  const content = repeat((n) => `- [ ] Buy ${n}\n`, 28_000)
  const longest = await longestWait(async () => {
    await anna.push(noteOp(id, { content, contentBase: 'Buy' }))
    await settled(server, anna)
  })
  expect(longest).toBeLessThan(5 * 130)
})

test('nobody waits for a letter in a note with 50,000 scattered edits', async () => {
  const anna = await openAccount()
  const id = newId()
  await anna.push(noteOp(id, { content: 'word '.repeat(10_000), source: 'text' }))
  const writer = openTestWriter(anna.ask, id)
  await writer.exchange()
  for (let part = 0; part < 5; part++) {
    writer.document.transact(() => {
      for (let edit = 0; edit < 10_000; edit++) writer.write((edit * 7919) % 50_000, 'x')
    })
    expect(await longestWait(() => writer.exchange())).toBeLessThan(5 * 90)
  }
  const known = Y.encodeStateVector(writer.document)
  writer.write(50, 'y')
  const update = base64(Y.encodeStateAsUpdate(writer.document, known))
  const stateVector = base64(Y.encodeStateVector(writer.document))
  const longest = await longestWait(() => writer.send({ update, stateVector }))
  expect(longest).toBeLessThan(5 * 60)
})

test.each([
  ['additions', { insert: 'x' }],
  ['deletions', { delete: 1 }],
])('nobody waits for 100,000 scattered %s at once', async (_what, change) => {
  const anna = await openAccount()
  const id = newId()
  await anna.push(noteOp(id, { content: 'word '.repeat(100_000), source: 'text' }))
  const writer = openTestWriter(anna.ask, id)
  await writer.exchange()
  const known = Y.encodeStateVector(writer.document)
  const changes = Array.from({ length: 100_000 }, () => [{ retain: 4 }, change])
  writer.document.getText('body').applyDelta(changes.flat())
  const update = base64(Y.encodeStateAsUpdate(writer.document, known))
  const longest = await longestWait(async () => {
    expect(await writer.send({ update })).toMatchObject({ kind: 'refused', code: 'too_long' })
  })
  expect(longest).toBeLessThan(5 * 50)
})

test('nobody waits for 100,000 letters that were written without a network', async () => {
  const anna = await openAccount()
  const id = newId()
  await anna.push(noteOp(id, { content: 'Milk', source: 'text' }))
  const writer = openTestWriter(anna.ask, id)
  await writer.exchange()
  const update = writeLetters(writer, 100_000)
  const longest = await longestWait(async () => {
    expect(await writer.send({ update })).toMatchObject({ kind: 'ok' })
  })
  expect(longest).toBeLessThan(5 * 50)
})

test('nobody waits while 200 long notes come back', async () => {
  const anna = await openAccount()
  const ids = Array.from({ length: 200 }, () => newId())
  const content = 'word '.repeat(20_000)
  for (let at = 0; at < ids.length; at += 50) {
    const some = ids.slice(at, at + 50)
    await anna.push(...some.map((id) => noteOp(id, { content, source: 'text' })))
    await anna.push(...some.map((id) => noteOp(id, {}, { op: 'delete' })))
  }
  const longest = await longestWait(async () => {
    const answer = await anna.ask(paths.note.restore, { method: 'POST', body: { ids } })
    expect((await answer.json()).results[199].status).toBe('restored')
  })
  expect(longest).toBeLessThan(5 * 40)
})

test('nobody waits for a new fendle beside thousands of its name, of which one is shared', async () => {
  const anna = await openAccount()
  const target = await anna.fendle('Trips')
  const now = new Date().toISOString()
  const times = { created_at: now, updated_at: now, client_updated_at: now }
  anna.rows.saveAll(
    fendles,
    Array.from({ length: 5000 }, (_, index) => {
      return { ...times, id: newId(), user_id: anna.userId, name: `Trips ${index + 2}` }
    }),
  )
  const body = { email: 'ben@example.test', role: 'reader' }
  await anna.ask(paths.sharing.shares('fendle', target), { method: 'POST', body })
  const id = newId()
  const longest = await longestWait(() => anna.push(fendleOp(id, { name: 'Trips' })))
  expect(anna.rows.find(fendles, id)?.name).toBe('Trips 5002')
  expect(longest).toBeLessThan(300)
})

test('nobody waits for a new note among 30,000 fendles with notes', async () => {
  const anna = await openAccount()
  await anna.push(noteOp(newId(), { content: 'Milk', source: 'text' }))
  const now = new Date().toISOString()
  const times = { created_at: now, updated_at: now, client_updated_at: now }
  anna.rows.saveAll(
    fendles,
    Array.from({ length: 30_000 }, (_, index) => {
      return { ...times, id: newId(), user_id: anna.userId, name: `Trip ${index}` }
    }),
  )
  // As if the notes on them had been read, which takes minutes.
  const { db } = server.context
  db.exec(Sql`DELETE FROM filing_word_changes`)
  db.prepare(Sql`INSERT INTO filing_numbers (account, id)
    SELECT account, id FROM categories WHERE account = ? ON CONFLICT DO NOTHING`).run(anna.userId)
  db.prepare(Sql`INSERT INTO filing_words
    SELECT (SELECT number FROM filing_numbers WHERE id = ?1), '', number, 1
    FROM filing_numbers WHERE account = ?1 ON CONFLICT DO NOTHING`).run(anna.userId)
  const longest = await longestWait(async () => {
    for (const content of ['Eggs', 'Flour', 'Salt']) await anna.note(content)
  })
  expect(longest).toBeLessThan(130)
})

test('nobody waits while a phone brings its calendar', async () => {
  const anna = await openAccount()
  const connectionId = newId()
  const provider = { provider: 'apple_calendar', kind: 'device' }
  await anna.push({ entity: 'connection', entityId: connectionId, payload: provider })
  const [startsAt, endsAt] = ['2026-03-02T10:00:00.000Z', '2026-03-02T11:00:00.000Z']
  const event = () => {
    const id = newId()
    const copy = { connectionId, localTable: 'entities', localId: id }
    return [
      thingOp(id, { kind: 'event', name: 'Choir', startsAt, endsAt }),
      { entity: 'synced_record', entityId: newId(), payload: copy },
    ]
  }
  const longest = await longestWait(async () => {
    for (let push = 0; push < 40; push++) {
      const outcomes = await anna.outcomes(...Array.from({ length: 50 }, event).flat())
      expect(new Set(outcomes)).toEqual(new Set(['applied']))
    }
  })
  expect(longest).toBeLessThan(5 * 25)
})

test('nobody waits for the export of a long note', async () => {
  const anna = await openAccount()
  const id = newId()
  await anna.push(noteOp(id, { content: repeat(() => '|a|b|\n|-|-|\n', MB), source: 'text' }))
  await settled(server, anna)
  const longest = await longestWait(async () => {
    const answer = await anna.ask(paths.note.export(id))
    expect((await answer.arrayBuffer()).byteLength).toBeGreaterThan(MB)
  })
  expect(longest).toBeLessThan(5 * 40)
})

test('nobody waits for a search through long notes', async () => {
  const anna = await openAccount()
  const content = repeat((n) => `Sentence ${n} says that the weather in Lisbon is good.\n`, 100_000)
  const notes = Array.from({ length: 30 }, () => noteOp(newId(), { content, source: 'text' }))
  await anna.push(...notes)
  await settled(server, anna)
  const q = 'weather Lisbon sentence '.repeat(2000)
  const longest = await longestWait(async () => {
    const answer = await anna.ask(paths.search.byMeaning, {
      method: 'POST',
      body: { q, limit: 50 },
    })
    expect((await answer.json()).results).toHaveLength(30)
  })
  expect(longest).toBeLessThan(5 * 80)
})

test('nobody waits for 300 devices that ask for a large library and never read it', async () => {
  const anna = await openAccount()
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

const OPEN_SOCKET =
  `GET ${paths.note.live} HTTP/1.1\r\nhost: localhost\r\nconnection: upgrade\r\nupgrade: websocket\r\n` +
  'sec-websocket-version: 13\r\nsec-websocket-key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n'
const GET = 'GET /v1/me HTTP/1.1\r\nhost: a\r\n\r\n'

test.each([
  ['pings', OPEN_SOCKET, Buffer.from([0x89, 0x80, 0, 0, 0, 0])],
  ['requests', GET, Buffer.from(GET)],
])(
  'nobody waits for a flood of %s on one connection without a sign-in',
  async (_of, first, one) => {
    const socket = connectToServer()
    socket.write(first)
    await once(socket, 'data')
    const flood = Buffer.concat(Array.from({ length: 300_000 / one.length }, () => one))
    const longest = await longestWait(async () => {
      socket.write(flood)
      await Promise.all([once(socket, 'data'), setTimeout(2000)])
    })
    expect(socket.destroyed).toBe(false)
    socket.destroy()
    expect(longest).toBeLessThan(100)
  },
)

test('nobody waits for a flood on the socket of open notes', async () => {
  const { open, move } = await openLiveNote()
  const socket = await open()
  const moves = Buffer.concat(
    Array.from({ length: 50_000 }, (_, count) => move({ person: 1, count })),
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
  ['say where they write', ''],
  ['say as much as fits', 'x'.repeat(14_000)],
  ['sign in to other notes', null],
])('nobody waits for 150 windows of one person that all %s', async (_what, more) => {
  const { open, move, signIn } = await openLiveNote()
  const sockets: Socket[] = []
  const longest = await longestWait(async () => {
    for (let window = 0; window < 150; window++) sockets.push(await open())
    for (let count = 1; count <= 20; count++) {
      for (const [person, socket] of sockets.entries()) {
        if (socket.destroyed) continue
        socket.write(more === null ? signIn(newId()) : move({ person, count, more }))
      }
      await setTimeout(50)
    }
  })
  const left = sockets.filter((socket) => !socket.destroyed)
  for (const socket of left) socket.destroy()
  expect(left).toHaveLength(30)
  expect(longest).toBeLessThan(5 * 60)
})

test('nobody waits for requests that come byte by byte', async () => {
  const head = `POST ${paths.sync.push} HTTP/1.1\r\nhost: a\r\ntransfer-encoding: chunked\r\n\r\n`
  const body = '1\r\nx\r\n'.repeat(200_000)
  const longest = await longestWait(async () => {
    const ended = Array.from({ length: 20 }, () => {
      const socket = connectToServer().on('error', () => {})
      socket.write(head + body)
      return new Promise((resolve) => socket.resume().once('close', resolve))
    })
    await Promise.all(ended)
  })
  expect(longest).toBeLessThan(5 * 60)
})

test.each(['//', 'http://['])(
  'a socket asked for at %j ends nothing but itself',
  async (address) => {
    const socket = connectToServer()
    socket.write(
      `GET ${address} HTTP/1.1\r\nhost: x\r\nconnection: upgrade\r\nupgrade: websocket\r\n\r\n`,
    )
    const [answer] = await once(socket, 'data')
    expect(String(answer)).toContain('404')
  },
)

/** A note that windows open over a socket of their own, in which they say where somebody writes. */
async function openLiveNote() {
  const anna = await openAccount()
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
    move({ person, count, more = '' }: { person: number; count: number; more?: string }): Buffer {
      const state = Buffer.from(JSON.stringify({ more }))
      const said = [1, ...numberOf(person), ...numberOf(count), ...numberOf(state.length)]
      return frameOf(nameOf(id), [1, ...numberOf(said.length + state.length), ...said], state)
    },
  }
}

/** As the messages of phones write it. */
function numberOf(value: number): number[] {
  return value < 128 ? [value] : [(value % 128) | 128, ...numberOf(value >> 7)]
}

function connectToServer(): Socket {
  return connect(Number(new URL(server.url).port), 'localhost')
}

/** A message as phones send it, masked with nothing. */
function frameOf(...parts: (number[] | Buffer)[]): Buffer {
  const message = Buffer.concat(parts.map((part) => Buffer.from(part)))
  const { length } = message
  const size = length < 126 ? [length | 128] : [126 | 128, length >> 8, length % 256]
  return Buffer.concat([Buffer.from([0x82, ...size, 0, 0, 0, 0]), message])
}
