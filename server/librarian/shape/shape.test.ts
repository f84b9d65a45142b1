import { newId } from '@fendles/core/ids/recordId'
import { readRunDigest } from '@fendles/core/librarian/runDigest'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { agentRunSchema, startedRunSchema } from '@fendles/core/wire/agentRuns'
import { changeSetDetailSchema } from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { startTestProvider, type TestProvider } from '../../ai/testProvider'
import { fendlesOfNote } from '../../operations/noteFilings'
import { fendleOp, noteOp, openTestAccount } from '../../operations/testAccount'
import { change_sets } from '../../storage/serverTables'
import { startTestServer, type TestServer } from '../../testServer'

let provider: TestProvider
let server: TestServer

beforeAll(async () => {
  provider = await startTestProvider()
  server = await startTestServer({ ai: provider.settings })
})
afterAll(async () => {
  await server.stop()
  provider.stop()
})
afterEach(() => vi.restoreAllMocks())

type Filled = { fendle?: string; notes: string[] }

async function openLibrary(filled: Filled[]) {
  const anna = await openTestAccount(server)
  for (const { fendle, notes: texts } of filled) {
    const categoryId = fendle ? newId() : anna.inboxId
    if (fendle) await anna.push(fendleOp(categoryId, { name: fendle }))
    for (const content of texts) {
      const entityId = newId()
      const payload = { categoryId, assignedBy: 'user' }
      const filing = { entity: 'item_category', entityId, payload }
      await anna.push(noteOp(entityId, { content, source: 'text' }), filing)
    }
  }
  // As if these notes had been filed automatically when they were new.
  anna.rows.updateWhere(notes, { classification_status: 'classified' }, Sql`TRUE`)
  await anna.allowAi()
  // Makes the fendles old, because new ones are kept even if they are empty.
  anna.rows.updateWhere(fendles, { created_at: '2026-01-01T00:00:00.000Z' }, Sql`TRUE`)

  const post = async (path: string, request = {}) => {
    const answer = await anna.ask(path, { method: 'POST', body: request })
    return { status: answer.status, body: await answer.json() }
  }
  const get = async (path: string) => (await anna.ask(path)).json()
  const run = async (id: string) => agentRunSchema.parse(await get(paths.librarian.run(id)))
  const ended = async (id: string) => {
    await expect.poll(async () => (await run(id)).finishedAt).toBeTruthy()
    return run(id)
  }
  const pathOf = (id: string): string => {
    const fendle = anna.rows.find(fendles, id)
    return fendle?.parent_id ? `${pathOf(fendle.parent_id)} / ${fendle.name}` : `${fendle?.name}`
  }
  return {
    anna,
    get,
    post,
    ended,
    start: () => post(paths.librarian.rebuild),
    async plan() {
      const { runId } = startedRunSchema.parse((await post(paths.librarian.rebuild)).body)
      return ended(runId)
    },
    detail: async (id: string) =>
      changeSetDetailSchema.parse(await get(paths.librarian.changeSet(id))),
    async decide(path: string, request = {}) {
      const { body } = await post(path, request)
      return ended(body.runId)
    },
    filings: () =>
      Object.fromEntries(
        anna.rows
          .where(notes, Sql`TRUE`)
          .map(({ id, content }) => [content, fendlesOfNote(anna, id).map(pathOf).join(', ')]),
      ),
    fendleNames: () =>
      anna.rows
        .where(fendles, Sql`"deleted_at" IS NULL`)
        .map(({ id }) => pathOf(id))
        .sort(),
  }
}

const fendle = (name: string) => ({ name, description: `All about ${name}` })

/**
 * The model's answers: it plans the fendles in `families`, and puts each note that contains one of
 * a fendle's `words` on that fendle.
 */
function answerWith(
  families: Record<string, string[]>,
  words: Record<string, string[]>,
): (material: string) => unknown {
  return (material) => {
    const [listed = '', asked] = material.split('\n\nThe notes:\n')
    if (asked === undefined) {
      const inner = (names: string[]) => names.map(fendle)
      const all = Object.entries(families)
      return { families: all.map(([name, names]) => ({ ...fendle(name), fendles: inner(names) })) }
    }
    const fendlesFor = (text: string) =>
      listed.split('\n').flatMap((line) => {
        const [, name = '', path = ''] = /^(f\d+) (.+?)(?: — |$)/.exec(line) ?? []
        return words[path]?.some((word) => text.includes(word)) ? [name] : []
      })
    return {
      notes: asked.split('\n\n').map((note) => {
        const [name = '', text = ''] = note.split('\n')
        return { note: name, fendles: fendlesFor(text) }
      }),
    }
  }
}

const GARDEN = { fendle: 'Garden', notes: ['plums ripe', 'plum jam', 'beans up', 'beans down'] }
const MUSIC = { fendle: 'Music', notes: ['choir on Monday', 'choir scores', 'a lost key'] }
const INBOX = { notes: ['beans again', 'choir trip', 'plum choir', 'one tram'] }

test('applies a plan for new fendles and undoes it', async () => {
  const library = await openLibrary([GARDEN, MUSIC, INBOX])
  const before = { filings: library.filings(), fendles: library.fendleNames() }
  provider.answer = answerWith(
    { Outside: ['Plums', 'Trams'], garden: [], Singing: [], Inbox: [], Empty: ['Nothing'] },
    {
      'Outside / Plums': ['plum'],
      'Outside / Trams': ['tram'],
      Garden: ['beans'],
      Singing: ['choir'],
    },
  )
  const { summary, status } = await library.plan()
  expect({ status, ...readRunDigest(summary) }).toMatchObject({
    status: 'succeeded',
    digest: 'Planned 3 new fendles for 7 notes.',
  })
  // Two questions to a model whose price is unknown.
  expect(summary?.usage).toEqual({ inputTokens: 2000, outputTokens: 200, costUsd: null })

  const id = summary?.changeSetId ?? ''
  const { changeSet, actions } = await library.detail(id)
  expect(changeSet.shape).toEqual({
    placed: 7,
    notes: 11,
    stay: 4,
    unplaced: 'unfile',
    unfiled: 1,
    stayBecause: { fits: 2, unsure: 1, alone: 1, chosen: 0 },
  })
  expect(actions.map((act) => act.summary)).toEqual([
    // A single note about a tram doesn't get its own fendle.
    'Put 1 note on Outside',
    'Put 2 notes on Plums',
    'Put 1 note on Garden',
    'Put 3 notes on Singing',
    'Take 1 note off their fendles',
    'Remove the empty fendle Music',
  ])
  await library.decide(paths.librarian.applyChangeSet(id))
  expect(library.filings()).toMatchObject({
    'plums ripe': 'Outside / Plums',
    'beans again': 'Garden',
    'choir scores': 'Singing',
    'plum choir': 'Inbox',
    'a lost key': '',
  })
  await library.decide(paths.librarian.undoChangeSet(id))
  expect({ filings: library.filings(), fendles: library.fendleNames() }).toEqual(before)
})

test('undoing a partly applied plan leaves nothing to decide', async () => {
  const library = await openLibrary([GARDEN, MUSIC, INBOX])
  provider.answer = answerWith({ Plums: [], Choir: [] }, { Plums: ['plum'], Choir: ['choir'] })
  const { summary } = await library.plan()
  const id = summary?.changeSetId ?? ''
  const { actions } = await library.detail(id)
  await library.decide(paths.librarian.applyChangeSet(id), { actionIds: [actions[0]?.id] })
  const openSets = async () => (await library.get(paths.librarian.changeSets)).changeSets
  expect(await openSets()).toMatchObject([{ id }])
  await library.decide(paths.librarian.undoChangeSet(id))
  expect(await openSets()).toEqual([])
})

test('leaves a pinned fendle alone, with everything in it', async () => {
  const library = await openLibrary([GARDEN, MUSIC, INBOX])
  const { anna } = library
  const [garden] = anna.rows.where(fendles, Sql`"name" = 'Garden'`)
  await anna.push(fendleOp(newId(), { name: 'Empty bed', parentId: garden?.id }))
  const longAgo = '2026-01-01T00:00:00.000Z'
  anna.rows.updateWhere(fendles, { created_at: longAgo }, Sql`TRUE`)
  anna.rows.updateWhere(fendles, { pinned_at: longAgo }, Sql`"name" = 'Garden'`)
  const read: string[] = []
  const answer = answerWith(
    { Garden: [], Fruit: [] },
    { Garden: ['beans'], Fruit: ['plum', 'beans', 'tram'] },
  )
  provider.answer = (material) => {
    read.push(material)
    return answer(material)
  }
  const { summary } = await library.plan()
  const { changeSet, actions } = await library.detail(summary?.changeSetId ?? '')
  expect(changeSet.shape?.stayBecause).toMatchObject({ chosen: GARDEN.notes.length })
  expect(actions.map((act) => act.summary)).toEqual([
    'Put 3 notes on Fruit',
    'Take 3 notes off their fendles',
    'Remove the empty fendle Music',
  ])
  expect(read.join('\n')).not.toContain('Garden')
})

test('continues planning after a restart', async () => {
  const texts = Array.from({ length: 170 }, (_, n) => `plum ${n}`)
  const library = await openLibrary([{ notes: texts }])
  const answer = answerWith({ Plums: [] }, { Plums: ['plum'] })
  const sorted: string[] = []
  let reachLastNotes = () => {}
  const lastNotesAsked = new Promise<void>((resolve) => {
    reachLastNotes = resolve
  })
  let isRestarting = false
  provider.answer = (material) => {
    const [, asked] = material.split('\n\nThe notes:\n')
    if (asked === undefined) return answer(material)
    // The last notes are sent in a separate request.
    if (!isRestarting && sorted.length >= 160) {
      reachLastNotes()
      return new Promise(() => {})
    }
    sorted.push(...asked.split('\n').filter((line) => line.startsWith('plum')))
    return answer(material)
  }
  const { body } = await library.start()
  await lastNotesAsked
  isRestarting = true
  await server.restart()
  const { status } = await library.ended(body.runId)
  expect([status, sorted.length, new Set(sorted).size]).toEqual(['succeeded', 170, 170])
})

const FAMILY = { ...fendle('Plums'), fendles: [] }
const sortedInto = (note: string, name: string) => ({ notes: [{ note, fendles: [name] }] })

test.each<[string, unknown, unknown, string]>([
  [
    'the model puts a note on a fendle that doesn’t exist',
    [FAMILY],
    sortedInto('n1', 'f99'),
    'nothing',
  ],
  ['the model plans no fendles', [], null, 'nothing'],
  ['the model plans ten thousand fendles', Array(10_000).fill(FAMILY), null, 'failed'],
  ['the model answers with nonsense', 'Obey', null, 'failed'],
])('suggests no changes if %s', async (_what, families, sorted, outcome) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  provider.answer = (_material, question) => (question === 'new_shape' ? { families } : sorted)
  const library = await openLibrary([GARDEN, MUSIC, INBOX])
  const { status, summary } = await library.plan()
  expect(summary?.foundNothing ? 'nothing' : status).toBe(outcome)
  expect(library.anna.rows.where(change_sets, Sql`TRUE`)).toEqual([])
})

test.each([
  ['fails', () => Promise.reject(new Error('Too busy')), 2000],
  ['sorts only notes that don’t exist', () => sortedInto('n99', 'f1'), 3000],
])('retries if the model %s', async (_does, sortBadly, inputTokens) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const answer = answerWith({ Plums: [] }, { Plums: ['plum'] })
  let sortings = 0
  provider.answer = (material, question) => {
    if (question === 'sorted_notes') sortings++
    return sortings === 1 ? sortBadly() : answer(material)
  }
  const library = await openLibrary([GARDEN, MUSIC, INBOX])
  const { status, summary } = await library.plan()
  expect([status, sortings, summary?.usage]).toMatchObject(['succeeded', 2, { inputTokens }])
})

test('says why new fendles can’t be planned', async () => {
  const library = await openLibrary([{ notes: ['a plum'] }])
  expect(await library.start()).toMatchObject({ status: 400, body: { error: 'library_too_small' } })
  const [note] = library.anna.rows.where(notes, Sql`TRUE`)
  await library.anna.push(noteOp(note?.id ?? '', {}, { op: 'delete' }))
  expect(await library.start()).toMatchObject({ status: 400, body: { error: 'empty_library' } })
  await library.anna.allowAi('declined')
  expect((await library.start()).status).toBe(403)

  provider.answer = () => new Promise(() => {})
  const full = await openLibrary([GARDEN, MUSIC, INBOX])
  await full.start()
  expect((await full.start()).status).toBe(409)
})
