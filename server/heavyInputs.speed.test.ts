import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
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

/**
 * The second value is how many milliseconds the server is usually blocked. The test fails at five
 * times that. Long notes always block it for a while, because a note is saved in one transaction.
 */
test.each([
  ['10,000 bookmarks', 60, repeat((n) => `- [Page ${n}](https://a.invalid/${n})\n`, 400_000)],
  ['20,000 lines with code', 40, repeat((n) => `Line ${n} runs \`npm test\` again\n`, 700_000)],
  ['thousands of code fences', 70, repeat(() => '```\ncode\n```\n', MB)],
  ['thousands of backticks', 60, repeat((n) => `${'`'.repeat(n % 1000)}a`, MB)],
  ['addresses without spaces between them', 60, repeat(() => 'https://a.invalid)', MB)],
  ['an address with 250,000 parameters', 120, `https://a.invalid/?${repeat(() => 'a=b&', MB)}`],
  ['thousands of apostrophes', 60, repeat(() => "a'", MB)],
  [
    'very long recipes',
    100,
    repeat((n) => {
      const ingredients = repeat((line) => `- ${line} g **eggs** ${line}\n`, 5000)
      const steps = repeat((line) => `1. Boil 2 eggs ${line} for 5 minutes at 90 °C.\n`, 15_000)
      return `# Eggs ${n}\n## Ingredients\n${ingredients}## Steps\n${steps}`
    }, 150_000),
  ],
  ['as much Chinese text as fits', 90, repeat(() => '我们今天去公园散步', 1_330_000)],
])('saving a note with %s doesn’t block other requests', async (_what, cost, content) => {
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

test('pasting a list of 2,000 tasks doesn’t block other requests', async () => {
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

test('changing 70,000 words in one line doesn’t block other requests', async () => {
  const anna = await openAccount()
  const id = newId()
  const contentBase = repeat((n) => `${n} is a `, 800_000)
  await anna.push(noteOp(id, { content: contentBase, source: 'text' }))
  const content = contentBase.replaceAll('a', 'b')
  const longest = await longestWait(() => anna.push(noteOp(id, { content, contentBase })))
  expect(anna.rows.find(notes, id)?.content === content).toBe(true)
  expect(longest).toBeLessThan(5 * 60)
})

test('merging thousands of changes into four notes at once doesn’t block other requests', async () => {
  const base = repeat((n) => `Line ${n} of ${n % 10}\n`, 400_000)
  const open = async () => {
    const person = await openAccount()
    const id = newId()
    await person.push(noteOp(id, { content: base, source: 'text' }))
    return (content: string) => person.push(noteOp(id, { content, contentBase: base }))
  }
  const writers = await Promise.all(Array.from({ length: 4 }, open))
  const writeAll = (content: string) => Promise.all(writers.map((write) => write(content)))
  await writeAll(base.replaceAll('of 5', 'from 5'))
  const longest = await longestWait(() => writeAll(base.replaceAll('Line 1', 'Row 1')))
  expect(longest).toBeLessThan(5 * 50)
})

test('typing a letter into a note with 50,000 scattered edits doesn’t block other requests', async () => {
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
  const serverState = Y.encodeStateVector(writer.document)
  writer.write(50, 'y')
  const update = base64(Y.encodeStateAsUpdate(writer.document, serverState))
  const stateVector = base64(Y.encodeStateVector(writer.document))
  const longest = await longestWait(() => writer.send({ update, stateVector }))
  expect(longest).toBeLessThan(5 * 60)
})

test.each([
  ['additions', { insert: 'x' }],
  ['deletions', { delete: 1 }],
])(
  'refusing 100,000 scattered %s in one update doesn’t block other requests',
  async (_what, change) => {
    const anna = await openAccount()
    const id = newId()
    await anna.push(noteOp(id, { content: 'word '.repeat(100_000), source: 'text' }))
    const writer = openTestWriter(anna.ask, id)
    await writer.exchange()
    const serverState = Y.encodeStateVector(writer.document)
    const changes = Array.from({ length: 100_000 }, () => [{ retain: 4 }, change])
    writer.document.getText('body').applyDelta(changes.flat())
    const update = base64(Y.encodeStateAsUpdate(writer.document, serverState))
    const longest = await longestWait(async () => {
      expect(await writer.send({ update })).toMatchObject({ kind: 'refused', code: 'too_long' })
    })
    expect(longest).toBeLessThan(5 * 50)
  },
)

test('uploading 100,000 letters that were typed offline doesn’t block other requests', async () => {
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

test('restoring 200 long notes doesn’t block other requests', async () => {
  const anna = await openAccount()
  const ids = Array.from({ length: 200 }, () => newId())
  const content = 'word '.repeat(20_000)
  for (let start = 0; start < ids.length; start += 50) {
    const batch = ids.slice(start, start + 50)
    await anna.push(...batch.map((id) => noteOp(id, { content, source: 'text' })))
    await anna.push(...batch.map((id) => noteOp(id, {}, { op: 'delete' })))
  }
  const longest = await longestWait(async () => {
    const answer = await anna.ask(paths.note.restore, { method: 'POST', body: { ids } })
    expect((await answer.json()).results[199].status).toBe('restored')
  })
  expect(longest).toBeLessThan(5 * 40)
})

test('finding a free name for a new fendle “Trips” doesn’t block other requests if “Trips” to “Trips 5001” exist', async () => {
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

test('filing a new note in a library with 30,000 fendles doesn’t block other requests', async () => {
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
  // Makes the index of words look as if each fendle had a note. Adding real notes would take minutes.
  const { db } = server.context
  db.exec(Sql`DELETE FROM filing_word_changes`)
  db.prepare(Sql`INSERT INTO filing_numbers (account, id)
    SELECT account, id FROM categories WHERE account = ? ON CONFLICT DO NOTHING`).run(anna.userId)
  db.prepare(Sql`INSERT INTO filing_words
    SELECT (SELECT number FROM filing_numbers WHERE id = ?1), stem, number, 1
    FROM filing_numbers, (SELECT '' AS stem UNION SELECT ' ')
    WHERE account = ?1 ON CONFLICT DO NOTHING`).run(anna.userId)
  const longest = await longestWait(async () => {
    for (const content of ['Eggs', 'Flour', 'Salt']) await anna.note(content)
  })
  expect(longest).toBeLessThan(130)
})

test('uploading a phone’s calendar doesn’t block other requests', async () => {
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

test('exporting a long note doesn’t block other requests', async () => {
  const anna = await openAccount()
  const id = newId()
  await anna.push(noteOp(id, { content: repeat(() => '|a|b|\n|-|-|\n', MB), source: 'text' }))
  const longest = await longestWait(async () => {
    const answer = await anna.ask(paths.note.export(id))
    expect((await answer.arrayBuffer()).byteLength).toBeGreaterThan(MB)
  })
  expect(longest).toBeLessThan(5 * 40)
})

test('searching through long notes doesn’t block other requests', async () => {
  const anna = await openAccount()
  const content = repeat((n) => `Sentence ${n} says that the weather in Lisbon is good.\n`, 100_000)
  const some = Array.from({ length: 30 }, () => noteOp(newId(), { content, source: 'text' }))
  await anna.push(...some)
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
