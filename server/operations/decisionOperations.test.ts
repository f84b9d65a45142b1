import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { keep_offers, named_things, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { fendleSuggestions, merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { fendlesOfNote } from './noteFilings'
import { minutesFromNow, noteOp, openTestAccount, type TestAccount, thingOp } from './testAccount'

const times = { created_at: minutesFromNow(0), updated_at: minutesFromNow(0) }
let server: TestServer
let anna: TestAccount
let note: NoteId
let id: string

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  ;[note, id] = [newId(), newId()]
  await anna.push(noteOp(note, { content: 'Soup', title: 'Dinner', source: 'text' }))
})

test('creates one fendle from a suggestion, however often it is accepted', async () => {
  const kitchen = await anna.fendle('Kitchen')
  await anna.push({ entity: 'item_category', entityId: note, payload: { categoryId: kitchen } })
  const suggestion = { name: 'Recipes', parent_category_id: kitchen, source_item_id: note }
  anna.rows.insert(fendleSuggestions, { id, ...suggestion, status: 'pending', ...times })
  const accept = { entity: 'suggestion_decision', entityId: id, payload: { status: 'accepted' } }
  expect(await anna.outcomes(accept, { ...accept })).toEqual(['applied', 'applied'])
  const made = anna.rows.where(fendles, Sql`"name" = ?`, 'Recipes')
  expect(made).toHaveLength(1)
  // The note was only moved there once.
  expect(fendlesOfNote(anna, note)).toEqual(made.map((fendle) => fendle.id))
  expect(anna.rows.find(notes, note)?.membership_revision).toBe(2)
})

test('merging two notes keeps all text, tasks and fendles, and can be undone', async () => {
  const [candidate, task] = [newId(), newId()]
  const kitchen = await anna.fendle('Kitchen')
  await anna.push(
    noteOp(candidate, { content: 'Bread', source: 'text' }),
    thingOp(task, { name: 'Bake', kind: 'task' }),
    { entity: 'item_entity', entityId: candidate, payload: { entityId: task } },
    {
      entity: 'item_category',
      entityId: candidate,
      payload: { categoryId: kitchen, assignedBy: 'llm' },
    },
  )
  const pair = { primary_item_id: note, candidate_item_id: candidate }
  anna.rows.insert(merge_suggestions, { id, ...pair, status: 'pending', ...times })
  const decide = (status: string) => ({
    entity: 'merge_decision',
    entityId: id,
    payload: { status },
  })
  const noteOfTask = () =>
    anna.rows.where(thingLinks, Sql`"deleted_at" IS NULL`).map(({ item_id }) => item_id)

  await anna.push(decide('accepted'))
  expect(anna.rows.find(notes, note)?.content).toBe('Soup\n\nBread')
  expect(anna.rows.find(notes, candidate)?.deleted_at).not.toBe(null)
  expect(noteOfTask()).toEqual([note])
  expect(anna.fendleNamesOf(note)).toEqual(['Kitchen'])

  await anna.push(noteOp(note, { content: 'Hot soup\n\nBread', contentBase: 'Soup\n\nBread' }))
  await anna.push(decide('pending'))
  expect(anna.rows.find(notes, note)?.content).toBe('Hot soup')
  expect(anna.rows.find(notes, candidate)).toMatchObject({ content: 'Bread', deleted_at: null })
  expect(noteOfTask()).toEqual([candidate])
  expect(anna.fendleNamesOf(note)).not.toContain('Kitchen')
})

test.each([
  ['archived', { status: 'archived' }, {}],
  ['not pinned', {}, { pinnedAt: minutesFromNow(-1) }],
])(
  'a merged note stays where the person saw it if the kept note was %s',
  async (_was, kept, folded) => {
    const candidate = newId()
    await anna.push(
      noteOp(note, kept),
      noteOp(candidate, { content: 'Soup', source: 'text', ...folded }),
    )
    const pair = { primary_item_id: note, candidate_item_id: candidate }
    anna.rows.insert(merge_suggestions, { id, ...pair, status: 'pending', ...times })
    const decide = (status: string) =>
      anna.push({ entity: 'merge_decision', entityId: id, payload: { status } })
    const place = (noteId = note) => {
      const { status, pinned_at } = anna.rows.find(notes, noteId) ?? {}
      return { status, pinned_at }
    }
    const before = place()
    await decide('accepted')
    expect(place()).toEqual(place(candidate))
    await decide('pending')
    expect(place()).toEqual(before)
  },
)

test.each(['first', 'last'])(
  'undoes two successive merges of notes, beginning with the %s one',
  async (which) => {
    const [bread, cheese, part] = [newId(), newId(), newId()]
    await anna.push(
      noteOp(bread, { content: 'Bread', source: 'text' }),
      noteOp(cheese, { content: 'Cheese', source: 'text' }),
      noteOp(part, { content: 'Gouda', source: 'text', parentItemId: cheese }),
    )
    const merges = [
      { id, primary_item_id: bread, candidate_item_id: cheese },
      { id: newId(), primary_item_id: note, candidate_item_id: bread },
    ]
    for (const merge of merges) {
      anna.rows.insert(merge_suggestions, { ...merge, status: 'pending', ...times })
    }
    const decide = ({ id: entityId }: { id: string }, status: string) =>
      anna.push({ entity: 'merge_decision', entityId, payload: { status } })
    for (const merge of merges) await decide(merge, 'accepted')
    expect(anna.rows.find(notes, part)?.parent_item_id).toBe(note)

    const undone = which === 'first' ? merges : merges.toReversed()
    for (const merge of undone) await decide(merge, 'pending')
    expect(anna.rows.find(notes, part)?.parent_item_id).toBe(cheese)
    const texts = [note, bread, cheese].map((noteId) => anna.rows.find(notes, noteId))
    expect(texts).toMatchObject([
      { content: 'Soup', deleted_at: null },
      { content: 'Bread', deleted_at: null },
      { content: 'Cheese', deleted_at: null },
    ])
  },
)

test('remembers rejected web addresses, and unlinks a thing that the person removes from the note', async () => {
  const book = newId()
  await anna.push(thingOp(book, { name: 'Emma', kind: 'book' }), {
    entity: 'item_entity',
    entityId: note,
    payload: { entityId: book },
  })
  const named = { id, item_id: note, entity_id: book, status: 'found' }
  anna.rows.insert(named_things, { ...named, ...times })
  const isLinked = () => anna.rows.where(thingLinks, Sql`"deleted_at" IS NULL`).length === 1
  const judge = async (payload: object) => {
    await anna.push({ entity: 'named_thing_verdict', entityId: id, payload })
    const { verdict, rejected_urls, decided_by } = anna.rows.find(named_things, id) ?? {}
    return [verdict, rejected_urls, decided_by]
  }
  const [url, other] = ['https://example.org', 'https://example.com']
  const both = JSON.stringify([url, other])
  expect(await judge({ verdict: 'rejected', url })).toEqual(['rejected', `["${url}"]`, 'person'])
  await judge({ verdict: 'rejected', url: other })
  expect(await judge({ verdict: 'rejected', url })).toEqual(['rejected', both, 'person'])
  expect(await judge({ verdict: 'removed', url })).toEqual(['removed', both, 'person'])
  expect(isLinked()).toBe(false)
  expect(await judge({ verdict: 'cleared' })).toEqual([null, both, 'finder'])
  expect(isLinked()).toBe(true)
  const left = JSON.stringify([other])
  expect(await judge({ verdict: 'confirmed', url })).toEqual(['confirmed', left, 'person'])

  // The note mentions the book a second time, so removing the first mention keeps the link.
  anna.rows.insert(named_things, { ...named, id: newId(), ...times })
  await judge({ verdict: 'removed', url })
  expect(isLinked()).toBe(true)
})

test('keeps the time when an offer was first shown', async () => {
  anna.rows.insert(keep_offers, { id, item_id: note, status: 'ready', ...times })
  const mark = (minutes: number) => ({
    entity: 'keep_offer_mark',
    entityId: id,
    payload: { mark: 'seen' },
    clientUpdatedAt: minutesFromNow(minutes),
  })
  await anna.push(mark(0))
  const seenAt = anna.rows.find(keep_offers, id)?.seen_at
  expect(seenAt).toEqual(expect.any(String))
  await anna.push(mark(5))
  expect(anna.rows.find(keep_offers, id)?.seen_at).toBe(seenAt)
})
