import { newId } from '@fendles/core/ids/recordId'
import { noteAddress } from '@fendles/core/links/noteLinks'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { unzip } from '../notes/actions/testUnzip'
import { openTestAccount, type TestAccount, thingOp } from '../operations/testAccount'
import { transaction } from '../storage/database'
import { startTestServer, type TestServer } from '../testServer'

const NOTE_COUNT = 10_000
const SIGNS = 'a* _[`'.repeat(150_000)

let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  server = await startTestServer()
  anna = await openTestAccount(server)
  const now = new Date().toISOString()
  const times = { created_at: now, updated_at: now, client_updated_at: now }
  const ids = Array.from({ length: NOTE_COUNT }, () => newId())
  const texts = [
    ...ids.map((id) => ({ id, title: 'Untitled', content: 'A few words. '.repeat(30) })),
    { id: newId(), title: 'Book', content: 'word '.repeat(790_000) },
    { id: newId(), title: 'Signs', content: SIGNS },
    { id: newId(), title: 'Quotes', content: `${'>'.repeat(5000)} deep` },
    { id: newId(), title: 'Links', content: ids.map((id) => `[a](${noteAddress(id)})`).join(' ') },
  ]
  await anna.push(thingOp(newId(), { kind: 'task', name: SIGNS, state: 'open' }))
  const transcriptWords = Array.from({ length: 5 * NOTE_COUNT }, (_, start) => {
    return { text: 'word ', start, end: start + 1, speaker: `${Math.floor(start / 20) % 3}` }
  })
  transaction(server.context.db, () => {
    anna.rows.saveAll(
      notes,
      texts.map((text) => ({ ...text, user_id: anna.userId, source: 'text', ...times })),
    )
    anna.rows.saveAll(
      fendles,
      Array.from({ length: 3 * NOTE_COUNT }, (_, index) => {
        const name = `Fendle ${index}`
        return { id: newId(), name, description: 'A few words. ', user_id: anna.userId, ...times }
      }),
    )
    const [noteId = newId()] = ids
    const recording = {
      id: newId(),
      item_id: noteId,
      recorded_at: now,
      transcript_words: transcriptWords,
    }
    anna.rows.insert(recordings, { ...recording, created_at: now, updated_at: now })
  })
})
afterAll(() => server.stop())

test.each(['markdown', 'json'])(
  'exporting a large library as %s doesn’t block other requests',
  async (format) => {
    const pieces: Uint8Array[] = []
    const waited = await longestWait(async () => {
      const answer = await anna.ask(`${paths.me.export}?format=${format}`)
      for await (const piece of answer.body ?? []) pieces.push(piece)
    })
    // In milliseconds. Usually, other requests wait for less than half of this. Some bugs made them wait for minutes.
    expect(waited).toBeLessThan(150)
    const files = Object.keys(unzip(Buffer.concat(pieces)))
    if (format === 'json') expect(files[0]).toBe('library.json')
    else expect(files.filter((name) => /^Notes\/.*\.md$/.test(name))).toHaveLength(NOTE_COUNT + 4)
  },
)
