import { newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { fendleSuggestions } from '@fendles/core/schema/suggestionTables'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startTestProvider, type TestProvider } from '../ai/testProvider'
import { fendleOp, noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'

const LONG =
  'We walked along the river until it was dark, and then home by the old bridge. '.repeat(2)

let provider: TestProvider
let server: TestServer
let anna: TestAccount
let [walks, rivers, plums] = [newId(), newId(), newId()]

beforeAll(async () => {
  provider = await startTestProvider()
  server = await startTestServer({ ai: provider.settings })
})
afterAll(async () => {
  vi.restoreAllMocks()
  await server.stop()
  provider.stop()
})
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
  ;[walks, rivers, plums] = [newId(), newId(), newId()]
  await anna.push(
    fendleOp(walks, { name: 'Walks', parentId: null, description: 'Where we went' }),
    fendleOp(rivers, { name: 'Rivers', parentId: walks }),
    fendleOp(plums, { name: 'Plums', parentId: null }),
  )
})

async function add(content: string) {
  const id = newId()
  await anna.push(noteOp(id, { content, source: 'text' }))
  const note = () => anna.rows.find(notes, id)
  await expect.poll(() => note()?.classification_status).toBe('classified')
  const filings = anna.rows.where(noteFilings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
  return { id, note: note(), fendleIds: filings.map(({ category_id }) => category_id) }
}

test('files notes with a model, and gives long ones a title', async () => {
  const read: string[] = []
  provider.answer = (material) => {
    read.push(material)
    const fendle_paths = ['Walks', 'Walks / Rivers', 'Walks / Lakes']
    return { fendle_paths, new_fendle: null, title: 'Walk along the river', confidence: 0.9 }
  }
  const { id, note, fendleIds } = await add(LONG)
  // Walks is left out because it contains Rivers, and Lakes because it doesn't exist.
  expect(fendleIds).toEqual([rivers])
  const named = { title: 'Walk along the river', title_source: 'llm', classification_is_guess: 0 }
  expect(note).toMatchObject({ ...named, content: LONG })
  expect(read[0]).toContain('Walks — Where we went\nWalks / Rivers\n\nThe note:\n')

  const values = { field: 'categories', oldValue: [rivers], newValue: [plums] }
  const payload = { itemId: id, itemContent: LONG, ...values }
  await anna.push({ entity: 'correction', entityId: id, payload })
  expect((await add('Short')).note?.title).toBe(null)
  expect(read[1]).toContain('belongs on Plums, not on Walks / Rivers')
})

test.each([
  ['a refusal', 'I’m sorry, but I can’t help with that.'],
  ['a placeholder', 'Untitled'],
  ['another language', 'Spaziergang am Fluss'],
  ['a year that the note doesn’t say', 'River walk 2019'],
])('gives a note no title that is %s', async (_what, title) => {
  const filed = { fendle_paths: ['Walks'], new_fendle: null, confidence: 0.9 }
  provider.answer = () => ({ ...filed, title })
  const { note, fendleIds } = await add(LONG)
  expect([note?.title, fendleIds]).toEqual([null, [walks]])
})

test('suggests a new fendle only once, and files the notes on an existing one', async () => {
  const new_fendle = { parent_path: 'Walks', name: ' Old  bridges ' }
  provider.answer = () => ({ fendle_paths: ['Walks'], new_fendle, title: null, confidence: 0.9 })
  const { id, fendleIds } = await add('The bridge at the mill')
  expect(fendleIds).toEqual([walks])
  await add('The bridge in the village')
  const offered = anna.rows.where(fendleSuggestions, Sql`TRUE`)
  expect(offered).toMatchObject([
    { name: 'Old bridges', parent_category_id: walks, source_item_id: id, status: 'pending' },
  ])
})

test.each([
  [
    'the model finds no fendle',
    { fendle_paths: [], new_fendle: null, title: null, confidence: 1 },
    'inbox',
  ],
  [
    'the model names a fendle that doesn’t exist',
    { fendle_paths: ['Fruit'], new_fendle: null, title: null, confidence: 1 },
    'plums',
  ],
  ['the model answers in the wrong format', { fendle_paths: 'Plums' }, 'plums'],
  ['the request to the model fails', new Error('Out of order'), 'plums'],
])('still files a note if %s', async (_what, answer, expected) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  provider.answer = () => {
    if (answer instanceof Error) throw answer
    return answer
  }
  // Without a usable answer from the model, the words of the note decide.
  const { fendleIds } = await add('Plums')
  expect(fendleIds).toEqual([expected === 'inbox' ? anna.inboxId : plums])
})
