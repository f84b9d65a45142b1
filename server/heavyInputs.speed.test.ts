import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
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

/** Until the server has done all that follows from the change of a note. */
async function settled(account: TestAccount): Promise<void> {
  const { db } = server.context
  const columns = [Sql`row`, Sql`tasks`, Sql`reading`, Sql`download`].map(
    (what) => Sql`${what}_behind_since`,
  )
  const tables = ['note_term_changes', 'related_changes', 'note_word_changes']
  const count = (table: string, condition: Sql) =>
    Number(
      db
        .prepare(
          Sql`SELECT count(*) AS n FROM ${quoteIdent(table)} WHERE account = ? AND (${condition})`,
        )
        .get(account.userId)?.n,
    )
  const isBehind = joinSql(
    columns.map((column) => Sql`${column} IS NOT NULL`),
    ' OR ',
  )
  const isRecent = joinSql(
    columns.map((column) => Sql`${column} > '2000'`),
    ' OR ',
  )
  const quietFor = columns.map((column) => Sql`${column} = iif(${column} IS NULL, NULL, '2000')`)
  while (
    count('note_documents', isBehind) > 0 ||
    count('jobs', Sql`kind <> 'wait_for_night'`) > 0 ||
    tables.some((table) => count(table, Sql`TRUE`) > 0)
  ) {
    // As if nobody had written for long.
    db.prepare(Sql`UPDATE note_documents SET ${joinSql(quietFor)} WHERE ${isRecent}`).run()
    await setTimeout(100)
  }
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
    await settled(anna)
    await anna.push(noteOp(id, { content: `${content}!`, contentBase: content }))
    await settled(anna)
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
    await settled(anna)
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
  await settled(anna)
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
  await settled(anna)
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
  const anna = await openAccount()
  const id = newId()
  await anna.push(noteOp(id, { content: 'Milk', source: 'text' }))
  const { authorization = '' } = await anna.getHeaders()
  const token = Buffer.from(authorization.replace('Bearer ', ''))
  const name = [id.length, ...Buffer.from(id)]
  const signIn = frameOf([...name, 2, 0, (token.length % 128) | 128, token.length >> 7, ...token])
  // One person at one place: its number, a count that grows, and a state in JSON.
  const move = (count: number) =>
    frameOf([
      ...name,
      1,
      8,
      1,
      1,
      (count % 128) | 128,
      ((count >> 7) % 128) | 128,
      count >> 14,
      2,
      ...Buffer.from('{}'),
    ])
  const socket = connectToServer()
  socket.write(OPEN_SOCKET)
  await once(socket, 'data')
  socket.write(signIn)
  await once(socket, 'data')
  const moves = Buffer.concat(Array.from({ length: 50_000 }, (_, count) => move(count)))
  const longest = await longestWait(async () => {
    socket.write(moves)
    await setTimeout(1000)
  })
  expect(socket.destroyed).toBe(false)
  socket.destroy()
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

function connectToServer(): Socket {
  return connect(Number(new URL(server.url).port), 'localhost')
}

/** A message as phones send it, masked with nothing. */
function frameOf(bytes: number[]): Buffer {
  const length =
    bytes.length < 126 ? [bytes.length | 128] : [126 | 128, bytes.length >> 8, bytes.length % 256]
  return Buffer.from([0x82, ...length, 0, 0, 0, 0, ...bytes])
}
