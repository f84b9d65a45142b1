import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isoNow } from '@fendles/core/dates/rowTime'
import { fileLink } from '@fendles/core/files/fileLinks'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { named_things, note_sources, recordings } from '@fendles/core/schema/noteTables'
import { paths } from '@fendles/core/wire/paths'
import {
  type SearchByMeaningRequest,
  type SearchByMeaningResponse,
  type SearchHit,
  searchByMeaningResponseSchema,
} from '@fendles/core/wire/search'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestProvider, type TestProvider } from '../ai/testProvider'
import { addReadPdf } from '../files/reading/testReadFile'
import {
  minutesFromNow,
  noteOp,
  openTestAccount,
  type TestAccount,
  thingOp,
} from '../operations/testAccount'
import { openSharers } from '../sharing/testSharers'
import { source_words } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'
import { settled } from '../testSettled'
import { conceptsOf } from './synonyms'

let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  server = await startTestServer()
  anna = await openTestAccount(server)
  await anna.allowAi()
})
afterAll(() => server.stop())

async function write(account: TestAccount, content: string, more: object = {}): Promise<NoteId> {
  const id = newId()
  await account.push(noteOp(id, { content, source: 'text', ...more }))
  return id
}

async function search(
  account: TestAccount,
  q: string,
  more: Partial<SearchByMeaningRequest> = {},
): Promise<SearchByMeaningResponse> {
  const answer = await account.ask(paths.search.byMeaning, { method: 'POST', body: { q, ...more } })
  const response = searchByMeaningResponseSchema.parse(await answer.json())
  // Repeats the search if the server hasn't indexed all notes yet.
  return response.partialSources?.includes('notes') ? search(account, q, more) : response
}

const found = ({ id, matchedIn, snippet, highlights }: SearchHit) => [
  id,
  matchedIn,
  ...highlights.map(({ start, end }) => snippet.slice(start, end)),
]

test('finds notes by other forms of a word and by synonyms', async () => {
  const berries = await write(anna, 'The **berries** are ripe')
  const bicycle = await write(anna, 'A bicycle for Juno')
  const bikes = await write(anna, 'Two old bikes', { title: 'Cellar' })
  // The file’s address contains “attachment”, but the search ignores addresses.
  await write(anna, `Nothing else ![](${fileLink(newId())})`)
  const results = async (q: string) => (await search(anna, q)).results.map(found)
  expect(await results('berry')).toEqual([[berries, 'content', 'berries']])
  expect(await results('attachment')).toEqual([])
  const air = await write(anna, 'The CO₂ in my room')
  expect(await results('co2')).toEqual([[air, 'content', 'CO₂']])
  expect(await results('my bike')).toEqual([
    [bikes, 'content', 'bikes'],
    [bicycle, 'content', 'bicycle'],
  ])
})

test('of notes with the same important words, those with all words of the query come first', async () => {
  const all = await write(anna, 'Walking between two lagoons')
  const some = await write(anna, 'The lagoons')
  const { results } = await search(anna, 'between two lagoons')
  expect(results.map(({ id }) => id)).toEqual([all, some])
})

test('counts archived notes if only they contain every word', async () => {
  const id = await write(anna, 'An osprey over the reservoir')
  const count = async (more = {}) => (await search(anna, 'osprey reservoir', more)).archived
  expect(await count()).toBe(0)
  await anna.push({ entity: 'item', entityId: id, payload: { status: 'archived' } })
  expect([await count(), await count({ include_archived: '1' })]).toEqual([1, 0])
  await write(anna, 'The reservoir has an osprey')
  expect(await count()).toBe(0)
})

test('finds only notes with things of the requested kinds, and returns them in pages', async () => {
  const kites = [await write(anna, 'A red kite'), await write(anna, 'A blue kite')]
  await anna.push(thingOp(newId(), { name: 'Kanelbullar', kind: 'recipe' }))
  expect(await search(anna, 'kite', { kinds: ['recipe'] })).toMatchObject({ results: [] })
  expect((await search(anna, 'kite', { kinds: [] })).results).toHaveLength(2)
  const first = await search(anna, 'kite', { limit: 1 })
  const second = await search(anna, 'kite', { limit: 1, offset: 1 })
  expect([first.hasMore, second.hasMore]).toEqual([true, false])
  const ids = [first, second].map(({ results }) => results.map(({ id }) => id))
  expect(ids.toSorted()).toEqual(kites.map((id) => [id]).toSorted())
})

test('finds a sub-note on the fendle of its note', async () => {
  const kitchen = await anna.fendle('Kitchen')
  const parentItemId = await anna.note('A plan', kitchen)
  const id = await write(anna, 'Order hinges', { parentItemId })
  const { results } = await search(anna, 'hinges', { category_id: kitchen })
  expect(results).toMatchObject([{ id }])
})

test('finds the person’s notes on fendles nested in one that somebody else shares', async () => {
  const { nora, elias } = await openSharers(server)
  const trip = await nora.fendle('Trip')
  const ferries = await nora.fendle('Ferries', trip)
  await nora.share({ kind: 'fendle', id: trip }, elias)
  await elias.answer()
  await elias.allowAi()
  const id = await elias.note('The timetable', ferries)
  const { results } = await search(elias, 'timetable', { category_id: trip })
  expect(results).toMatchObject([{ id }])
})

test('finds only the person’s own notes, and nothing before they allow AI', async () => {
  const id = await write(anna, 'Lynxes')
  expect((await search(anna, 'lynx')).results).toMatchObject([{ id }])
  const ben = await openTestAccount(server)
  expect(await search(ben, 'lynx')).toMatchObject({
    results: [],
    semanticAvailable: false,
    unavailableReason: 'ai_off',
  })
  await ben.allowAi()
  expect(await search(ben, 'lynx')).toMatchObject({ results: [], semanticAvailable: true })
})

test('opens a match in a saved page with the text around it, as long as the page is unchanged', async () => {
  const id = await write(anna, 'Worth reading')
  // Wait until the server has processed the note. Otherwise, it would delete the source that is
  // added below, because the note has no link.
  await settled(server, anna)
  const page = (...texts: string[]) => ({
    id,
    note_id: id,
    blocks: texts.map((text) => ({ type: 'paragraph', text })),
  })
  const paragraphs = ['First', 'Second', 'Herons nest here', 'Fourth', 'Fifth']
  const times = { created_at: isoNow(), updated_at: isoNow() }
  const video = { id, item_id: id, kind: 'video', ...times }
  anna.rows.save(note_sources, { ...video, read_status: 'reading' })
  expect(await search(anna, 'hero')).toMatchObject({ partialSources: ['unread_sources'] })
  anna.rows.save(note_sources, { ...video, read_status: 'read' })
  anna.rows.save(source_words, page(...paragraphs))
  const [hit] = (await search(anna, 'hero', { kinds: ['video'] })).results
  expect(hit).toMatchObject({ id, matchedIn: 'source', snippet: 'Herons nest here' })

  const open = async () => {
    const body = { sourceLocator: hit?.sourceLocator }
    return (await anna.ask(paths.note.openHeldSource(id), { method: 'POST', body })).json()
  }
  const opened = await open()
  const textsOf = ({ blocks }: { blocks: { text: string }[] }) => blocks.map(({ text }) => text)
  expect(textsOf(opened)).toEqual(['Second', 'Herons nest here', 'Fourth'])
  expect(opened).toMatchObject({ outcome: 'text', hasBefore: true, hasAfter: true })

  const { range, ...source } = opened.destination
  const more = { ...source, view: 'canonical', around: range, before: 5, after: 0 }
  const read = () => anna.ask(paths.note.readHeldSource(id), { method: 'POST', body: more })
  const earlier = await (await read()).json()
  expect(textsOf(earlier)).toEqual(paragraphs.slice(0, 3))
  expect(earlier).toMatchObject({ hasBefore: false, hasAfter: true })

  anna.rows.save(source_words, page('Herons left'))
  expect(await open()).toEqual({ outcome: 'source_changed' })
  expect((await read()).status).toBe(409)
})

test('names the file and the page that contain the words, and opens the text there', async () => {
  const id = await write(anna, '')
  await addReadPdf(anna, id, { filename: 'plan.pdf', pages: ['Puffins are shy'] })
  const pages = ['Storks build high', 'Puffins dig burrows', 'Gulls']
  const file = await addReadPdf(anna, id, { filename: 'birds.pdf', pages })
  const [hit] = (await search(anna, 'puffin burrows')).results
  expect(hit).toMatchObject({ title: 'birds.pdf', file: { id: file, name: 'birds.pdf', page: 2 } })
  const body = { sourceLocator: hit?.sourceLocator }
  const opened = await anna.ask(paths.note.openHeldSource(id), { method: 'POST', body })
  const texts = pages.map((text) => ({ text }))
  expect(await opened.json()).toMatchObject({ outcome: 'text', blocks: texts, hasBefore: false })
})

test('of several files with the words, quotes the one that mentions them most often', async () => {
  const id = await write(anna, '')
  await addReadPdf(anna, id, { filename: 'syllabus.pdf', pages: ['Week 7: Tax multipliers'] })
  await addReadPdf(anna, id, { filename: 'grammar.pdf', pages: ['Tax: syntax, syntax, syntax'] })
  const pages = ['Budgets', 'The multiplier of a tax', 'Each multiplier of a tax has a limit']
  await addReadPdf(anna, id, { filename: 'chapter.pdf', pages })
  for (const word of ['multiplier', 'tax']) {
    const { results } = await search(anna, word)
    expect(results).toMatchObject([{ file: { name: 'chapter.pdf', page: 2 } }])
  }
})

test('says whether all words are on one page, and quotes that page', async () => {
  const id = await write(anna, 'Read later')
  const pages = [
    'Sea parrots, gulls',
    'Storms\nand nests',
    'The nests\nof sea parrots',
    'Sea\ngulls',
  ]
  await addReadPdf(anna, id, { filename: 'coast.pdf', pages })
  const first = async (q: string) => (await search(anna, q)).results.find((hit) => hit.id === id)
  const snippet = 'The nests of sea parrots'
  expect(await first('nests of the sea parrots')).toMatchObject({
    hasAllWords: true,
    snippet,
    highlights: [0, 4, 10, 13, 17].map((start) => ({ start })),
    file: { page: 3 },
    sourceLocator: { quote: 'of sea parrots' },
  })
  expect(await first('sea gulls')).toMatchObject({ file: { page: 4 } })
  expect(await first('storms gulls')).toMatchObject({ hasAllWords: false })
})

test.each([
  [
    'The filter has a cut-off frequency of\n5 kHz. What is the output?',
    'The filter has a cut-off frequency of 5 kHz.',
  ],
  [
    'The cut-off frequency\nis the one at which the power\nhas fallen to a half of what it is below',
    'The cut-off frequency is the one at which the power has fallen to a half of…',
  ],
  ['Cut-off frequency\nSampling', 'Cut-off frequency'],
  ['Cut-off frequency\n2. Sampling', 'Cut-off frequency'],
])('quotes the sentence in a file to its end: %j', async (page, snippet) => {
  const eva = await openTestAccount(server)
  await eva.allowAi()
  await addReadPdf(eva, await write(eva, 'Slides'), { filename: 'filters.pdf', pages: [page] })
  expect((await search(eva, 'cut-off frequency')).results).toMatchObject([{ snippet }])
})

test.each([
  ['week PS5', '6 Feb: Recess week\n6 Mar: PS5', 'PS5'],
  ['passport holiday', 'Passport: in the drawer\nTrip to Rome', 'Passport'],
  ['optics quiz', 'Lecture on optics\nQuiz on Thursday', 'Quiz'],
])('quotes the most telling line about "%s" if none has two words', async (q, text, word) => {
  const eva = await openTestAccount(server)
  await eva.allowAi()
  await write(eva, 'A quiet week')
  const note = await write(eva, text)
  const { results } = await search(eva, q)
  expect(results.map(found)).toContainEqual([note, 'content', word])
})

test('finds words that are next to each other first, even with a comma between them', async () => {
  const quoted = await write(anna, 'Orchard')
  const orchard = ['Frost was rare and late', 'A late,\nfrosty spring']
  await addReadPdf(anna, quoted, { filename: 'orchard.pdf', pages: orchard })
  const other = await write(anna, 'Frosty')
  const pages = ['Frosty, then late and frosty']
  await addReadPdf(anna, other, { filename: 'frosty.pdf', pages })
  const { results } = await search(anna, 'late frosty')
  expect(results.map(({ id }) => id)).toEqual([quoted, other])
  expect(results[0]).toMatchObject({ snippet: 'A late, frosty spring', file: { page: 2 } })
})

test('finds the name of a chapter in the chapter, not in the table of contents', async () => {
  const id = await write(anna, 'Physics')
  const pages = [
    `Contents\nHeat . . . . 3\nGlass prisms 9\n3.1 Magnets 21${'\n..... 24Lenses'.repeat(5)}`,
    'Heat',
    'Glass\nprisms',
  ]
  await addReadPdf(anna, id, { filename: 'physics.pdf', pages })
  const pageOf = async (q: string) =>
    (await search(anna, q)).results.find((hit) => hit.id === id)?.file?.page
  expect(await pageOf('glass prism')).toBe(3)
  expect(await pageOf('prisms rainbows')).toBe(3)
  expect(await pageOf('magnets')).toBe(1)
})

test('finds the words on the last page of a long file, and those of the files next to it', async () => {
  const id = await write(anna, 'Week 7')
  const contents = Array.from({ length: 700 }, (_, dots) => `Heat${'.'.repeat(dots)}1`).join(' ')
  const text = Array(180).fill('Heat flows to the cold side. '.repeat(37))
  await addReadPdf(anna, id, {
    filename: 'script.pdf',
    pages: [contents, ...text, 'Enthalpy 1,500'],
  })
  await addReadPdf(anna, id, { filename: 'sheet.pdf', pages: ['The latent heat of ammonia'] })
  const fileWith = async (q: string) => (await search(anna, q)).results[0]?.file
  expect(await fileWith('enthalpy')).toMatchObject({ name: 'script.pdf', page: 182 })
  expect(await fileWith('1,500')).toMatchObject({ name: 'script.pdf', page: 182 })
  expect(await fileWith('ammonia')).toMatchObject({ name: 'sheet.pdf', page: 1 })
})

test('includes a long file that contains every word, although short notes match better', async () => {
  const id = await write(anna, 'Coast')
  const pages = ['Lanterns', 'A long story about lighthouses. '.repeat(50)]
  await addReadPdf(anna, id, { filename: 'story.pdf', pages })
  await write(anna, 'Lanterns')
  const { results, hasMore } = await search(anna, 'lanterns', { limit: 1 })
  expect(results).toMatchObject([{ id, file: { page: 1 } }])
  expect(hasMore).toBe(true)
})

test('finds only notes saved between two times, which can be in another time zone', async () => {
  const id = await write(anna, 'Otters')
  const inZone = (hours: number) => minutesFromNow(hours * 60 + 12 * 60).replace('Z', '+12:00')
  const ids = async (times: Partial<SearchByMeaningRequest>) =>
    (await search(anna, 'otter', times)).results.map((hit) => hit.id)
  expect(await ids({ saved_before: inZone(-1) })).toEqual([])
  expect(await ids({ saved_after: inZone(-1), saved_before: inZone(1) })).toEqual([id])
})

test('finds a recording in the note it was moved to', async () => {
  const [first, second] = [await write(anna, 'Monday'), await write(anna, 'Tuesday')]
  const [id, now] = [newId(), isoNow()]
  const spoken = { transcript_text: 'Narwhals', created_at: now, updated_at: now }
  anna.rows.insert(recordings, { id, item_id: first, ...spoken })
  const results = async () => (await search(anna, 'narwhal')).results.map(found)
  expect(await results()).toEqual([[first, 'recording', 'Narwhals']])
  anna.rows.update(recordings, id, { item_id: second })
  expect(await results()).toEqual([[second, 'recording', 'Narwhals']])
})

test('finds a note by who made a thing in it, and by the pages it links to', async () => {
  const [note, book] = [await write(anna, 'Presents'), newId()]
  const link = { entity: 'item_entity', entityId: note, payload: { entityId: book } }
  const attributes = { authors: ['Richard Powers'] }
  await anna.push(thingOp(book, { name: 'The Overstory', kind: 'book', attributes }), link)
  const match = JSON.stringify({ title: 'Retina displays' })
  const times = { created_at: isoNow(), updated_at: isoNow() }
  anna.rows.insert(named_things, { id: newId(), item_id: note, match, ...times })
  const results = async (q: string) => (await search(anna, q)).results.map(found)
  expect(await results('powers')).toEqual([[note, 'subject', 'Powers']])
  expect(await results('retina')).toEqual([[note, 'subject', 'Retina']])
})

test('finds a note by the new name of a thing in it', async () => {
  const [note, place] = [await write(anna, 'Dinner'), newId()]
  const link = { entity: 'item_entity', entityId: note, payload: { entityId: place } }
  await anna.push(thingOp(place, { name: 'Kiosk', kind: 'place' }), link)
  const ids = async (q: string) => (await search(anna, q)).results.map(({ id }) => id)
  expect(await ids('kiosk')).toEqual([note])
  await anna.push(thingOp(place, { name: 'Łódź' }))
  expect(await ids('kiosk')).toEqual([])
  expect(await ids('lodz')).toEqual([note])
})

test.each([
  [
    'a deleted account',
    (account: TestAccount) => account.ask(paths.me.person, { method: 'DELETE' }),
  ],
  [
    'a note that can no longer be restored',
    (account: TestAccount, id: NoteId) => {
      account.rows.update(notes, id, { deleted_at: '2026-01-01T00:00:00.000000Z' })
      return server.restart()
    },
  ],
])('removes the words of %s from the server’s files', async (_what, remove) => {
  const dora = await openTestAccount(server)
  await dora.allowAi()
  const id = await write(dora, 'Quokkas')
  expect((await search(dora, 'quokka')).results).toHaveLength(1)
  const isStored = () =>
    ['server.db', 'server.db-wal'].some((file) =>
      readFileSync(join(server.folder, file), 'latin1').toLowerCase().includes('quokka'),
    )
  expect(isStored()).toBe(true)
  await remove(dora, id)
  await expect.poll(isStored).toBe(false)
})

test('a model finds notes that share no word with the query, and if the model fails, notes are still found by their words', async () => {
  const provider: TestProvider = await startTestProvider()
  const other = await startTestServer({ embeddings: provider.settings })
  const carla = await openTestAccount(other)
  await carla.allowAi()
  provider.embed = (text) => (/sea|waves/i.test(text) ? [1, 0.1] : [0, 1])
  // The match is in the second passage of a long line, as in the transcript of a recording.
  const sea = await write(carla, `${'It rained. '.repeat(72)}**Far out** at sea`)
  const taxes = await write(carla, 'Taxes')
  const ids = async (q: string) => (await search(carla, q)).results.map(({ id }) => id)
  await expect.poll(() => ids('waves')).toEqual([sea])
  expect((await search(carla, 'waves')).results[0]?.snippet).toBe('Far out at sea')
  provider.embed = () => {
    throw new Error('No answer today.')
  }
  expect(await search(carla, 'seas')).toMatchObject({
    results: [{ id: sea }],
    partialSources: ['embeddings'],
  })

  // A note that contains the word is found even if the model misses it, for example because of an
  // unknown name.
  provider.embed = (text) => (text === 'taxes' ? [1, 0] : [0, 1])
  expect((await ids('taxes')).sort()).toEqual([sea, taxes].sort())

  // The model fails for new notes but still answers for queries.
  provider.embed = (text) => {
    if (text.startsWith('Gurnards')) throw new Error('No answer today.')
    return [-1, 0]
  }
  const unread = await write(carla, 'Gurnards in the harbour')
  expect(await ids('gurnard')).toEqual([unread])
  await other.stop()
  provider.stop()
})

test('with a model, a note that means the same comes before notes with some of the words, and before long notes with one similar passage', async () => {
  const provider: TestProvider = await startTestProvider()
  const other = await startTestServer({ embeddings: provider.settings })
  const emil = await openTestAccount(other)
  await emil.allowAi()
  // The text alone doesn't say what the note is about. Most models find every text a little similar.
  provider.embed = (text) => {
    if (text === 'warm house') return [1, 0]
    if (/Day 17/.test(text)) return [1, 0.2]
    return /^Heating\n.*Smith/s.test(text) ? [1, 0.3] : [1, 0.6]
  }
  const days = Array.from({ length: 30 }, (_, day) => `Day ${day}. ${'It rained. '.repeat(70)}`)
  await write(emil, days.join('\n'))
  const others = ['Our house is warm', 'House of cards', 'Warm wishes', 'Bread', 'Milk', 'Eggs']
  for (const content of others) await write(emil, content)
  const heating = await write(emil, 'Ask Mr Smith', { title: 'Heating' })
  const ids = async () => (await search(emil, 'warm house')).results.map(({ id }) => id)
  await expect.poll(async () => (await ids())[0]).toBe(heating)
  await other.stop()
  provider.stop()
})

test('when the Librarian looks for notes to change, finds only those that contain every word, including numbers', async () => {
  const invoice = await write(anna, 'Invoice of 2025')
  await write(anna, 'Invoice without a date')
  const select = (text: string) =>
    server.context.meaning.notesSaying(anna.userId, { concepts: conceptsOf(text) })
  expect(await select('invoice 2025')).toEqual([invoice])
  expect(await select('invoice 2027')).toEqual([])
})
