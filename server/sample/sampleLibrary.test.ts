import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { dayKeyInZone, getDeviceTimezone } from '@fendles/core/dates/zones'
import { idFrom } from '@fendles/core/ids/recordId'
import { liveRecordsOf, versionsOf } from '@fendles/core/recipes/records/liveRecords'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, named_things, note_sources } from '@fendles/core/schema/noteTables'
import {
  ended_shares,
  note_people_actions,
  shared_fendle_access,
  shared_fendle_copies,
  shared_note_copies,
} from '@fendles/core/schema/sharingTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { delete_suggestions, merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { tablesToGiveBack } from '@fendles/core/schema/tablesToGiveBack'
import { things } from '@fendles/core/schema/things'
import { dayRelation } from '@fendles/core/tasks/livedDay'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { changeSetsResponseSchema } from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { shareListingSchema } from '@fendles/core/wire/sharing'
import { expect, test } from 'vitest'
import { readPicture } from '../files/reading/readPicture'
import { sessionClient } from '../people/sessionClient'
import { recipeRecords } from '../recipes/recipeRecords'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { chat_turns } from '../storage/serverTables'
import { readGivenRow } from '../sync/givenRow'
import { startTestServer } from '../testServer'
import { ensureSampleLibrary, SAMPLE_PEOPLE } from './sampleLibrary'
import { sampleFendleId, sampleNoteId } from './sampleOperations'
import { CRUMBLE_CARD } from './sendFiles'
import { PICTURES } from './storeSamplePictures'

test('creates a full sample library, and doesn’t change it when the server starts again', async () => {
  const server = await startTestServer({ sample: true })
  const now = new Date()
  const { userId } = await ensureSampleLibrary(server, now)
  const rows = accountRows(server.context.db, userId)
  const stored = () => [notes, things, attachments].flatMap((table) => rows.where(table, Sql`TRUE`))

  // The library contains links, which the server reads in the background.
  const unread = Sql`SELECT count(*) AS count FROM note_documents WHERE reading_behind_since IS NOT NULL
    UNION ALL SELECT count(*) FROM jobs WHERE kind NOT IN ('read_file', 'wait_for_night')`
  await expect
    .poll(() => server.context.db.prepare(unread).all())
    .toEqual([{ count: 0 }, { count: 0 }])
  const unreadable = rows.where(note_sources, Sql`"read_status" = 'failed'`)
  expect(unreadable.map(({ url }) => url)).toEqual([expect.stringMatching(/old-orchard-names/)])
  // Reading the pages created no duplicates. The two cafés are different places with the same name.
  const saved = rows.where(things, Sql`"kind" NOT IN ('task', 'event')`)
  const names = saved.map(({ kind, name }) => `${kind} ${name}`)
  const twice = names.filter((name, index) => names.indexOf(name) !== index)
  expect(twice).toEqual(['place Kafé Norrsken'])

  // Three of the recipes are in a document, which the server takes a while to read.
  await expect.poll(() => recipesIn(rows)).toMatchObject({ 'Green pea stew': '4 + 3' })
  expect(recipesIn(rows)).toEqual({
    'Apple crumble': '4 + 3',
    'Dumplings in four folds': 'video',
    'Everyday rye bread': '6 + 5',
    'Green pea stew': '4 + 3',
    Kanelbullar: '6 + 2, 2 versions',
    'Lemon and olive oil cake': '7 + 6, 2 versions, line_gone',
    'Miso aubergine noodles': '9 + 4',
    Muhammara: '6 + 3',
    'Overnight focaccia': '7 + 5, 2 versions',
    'Potato and leek stew': '5 + 3',
    'Red lentil soup': '8 + 4',
    'Roasted carrot stew': '5 + 2',
    'Three-bean chili': '8 + 4',
    'Tomatoes in August': '4 + 0',
  })
  const unparsedRecipes = rows.where(named_things, Sql`"kind" = 'recipe' AND "deleted_at" IS NULL`)
  expect(unparsedRecipes).toMatchObject([{ said_as: 'Fish pie for a grey week', status: 'none' }])

  expect(rows.where(notes, Sql`TRUE`).length).toBeGreaterThanOrEqual(100)
  expect(rows.where(attachments, Sql`TRUE`).length).toBeGreaterThan(10)
  const bands = rows
    .where(things, Sql`"kind" = 'task' AND "state" = 'open'`)
    .map(({ due_on: key }) =>
      key ? dayRelation({ key }, dayKeyInZone(now, getDeviceTimezone())) : 'undated',
    )
  expect(new Set(bands)).toEqual(new Set(['overdue', 'today', 'upcoming', 'undated']))
  for (const [kind, { removalTextByState }] of Object.entries(thingKinds)) {
    const found = rows.where(things, Sql`"kind" = ?`, kind).map(({ state }) => state)
    expect(found, kind).toEqual(expect.arrayContaining(Object.keys(removalTextByState)))
  }

  // Three change sets wait for a decision, and one has been applied.
  const { ask } = sessionClient(server, server.context.sessions.start(userId))
  const sets = await (await ask(paths.librarian.changeSets)).json()
  const { changeSets } = changeSetsResponseSchema.parse(sets)
  expect(changeSets.map(({ source, openActionCount }) => [source, openActionCount !== 0])).toEqual([
    ['chat', true],
    ['rebuild', true],
    ['librarian', true],
    ['librarian', false],
  ])
  for (const table of [merge_suggestions, delete_suggestions]) {
    await expect.poll(() => rows.where(table, Sql`"status" = 'pending'`)).toHaveLength(1)
  }

  // There are answers with every status, and one of them changed the library.
  const turns = rows.where(chat_turns, Sql`TRUE`)
  expect(new Set(turns.map(({ status }) => status))).toEqual(
    new Set(['complete', 'cancelled', 'error']),
  )
  expect(turns.filter(({ web_sources }) => web_sources !== '[]')).toHaveLength(1)
  expect(turns.filter(({ done_set_id }) => done_set_id !== null)).toHaveLength(1)

  // If the server loses the library, it takes every row back from a device.
  const refused = tablesToGiveBack.flatMap((table) =>
    rows
      .where(table, Sql`TRUE`)
      .filter((row) => !readGivenRow(table, { id: String(row.id), data: row }, userId))
      .map(({ id }) => `${table.name} ${id}`),
  )
  expect(refused).toEqual([])

  await ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'declined' } })
  const before = stored()
  await ensureSampleLibrary(server, new Date(now.getTime() + 24 * 3600_000))
  expect(stored()).toEqual(before)
  expect((await (await ask(paths.me.person)).json()).thirdPartyAiConsent).toBe('declined')
  await server.stop()
})

/**
 * For example "7 + 5, 2 versions" for a recipe with 7 ingredients and 5 steps. "line_gone" means that the newer version
 * lacks a line that the person had corrected.
 */
function recipesIn(rows: AccountRows): Record<string, string> {
  const recipes = rows.where(things, Sql`"kind" = 'recipe' AND "deleted_at" IS NULL`)
  return Object.fromEntries(
    recipes.map(({ id, name }) => {
      const records = recipeRecords(rows, id)
      const versions = versionsOf(records)
      const [newest] = versions
      if (!newest) return [name, 'no versions']
      const { ingredients, steps, video } = newest.content
      const reasons = liveRecordsOf(records, 'carry_over').flatMap(({ content }) =>
        content.entries.flatMap(({ reason }) => reason ?? []),
      )
      const lines = `${ingredients.length} + ${steps.length}`
      const many = versions.length > 1 && `${versions.length} versions`
      return [name, video ? 'video' : [lines, many, ...reasons].filter(Boolean).join(', ')]
    }),
  )
}

test('the people of the sample library share notes and fendles with each other', async () => {
  const server = await startTestServer({ sample: true })
  await ensureSampleLibrary(server)
  const { db, people, sessions } = server.context
  const open = (email: string) => {
    const userId = people.byEmail(email)?.userId ?? idFrom('nobody')
    const { ask } = sessionClient(server, sessions.start(userId))
    const rows = accountRows(db, userId)
    return {
      rows,
      ask,
      fendles: () =>
        rows.where(shared_fendle_copies, Sql`TRUE`).map((copy) => {
          return `${copy.name}: ${rows.find(shared_fendle_access, copy.fendle_id)?.role}`
        }),
      notes: () => rows.where(shared_note_copies, Sql`TRUE`).map(({ title }) => title),
    }
  }
  const nora = open(SAMPLE_PEOPLE.nora.email)
  const elias = open(SAMPLE_PEOPLE.elias.email)
  const samira = open(SAMPLE_PEOPLE.samira.email)

  await expect
    .poll(() => elias.fendles().sort())
    .toEqual(['Lisbon: editor', 'Mormor’s cards: reader'])
  await expect.poll(elias.notes).toEqual(expect.arrayContaining(['Encore', 'A speech for Mamma']))
  await expect.poll(samira.fendles).toEqual(['Mormor’s cards: reader'])
  const waiting = await samira.ask(`${paths.sharing.invitations}?fendles=1`)
  expect(await waiting.json()).toMatchObject({
    notes: [{ share: { role: 'editor' } }],
    fendles: [],
  })
  const ofLisbon = await nora.ask(paths.sharing.shares('fendle', sampleFendleId('/Travel/Lisbon')))
  const { shares } = shareListingSchema.parse(await ofLisbon.json())
  expect(shares.map(({ state }) => state)).toEqual(['active', 'declined'])

  expect(nora.rows.where(ended_shares, Sql`TRUE`)).toMatchObject([
    { fendle_name: 'Birthdays', reason: 'removed' },
  ])
  const vocabulary = sampleNoteId('vocabulary')
  await expect
    .poll(() => nora.rows.where(note_people_actions, Sql`TRUE`))
    .toMatchObject([{ note_id: vocabulary }])
  expect(nora.rows.find(notes, vocabulary)?.content).toContain('umbrella')

  for (const table of [notes, fendles, things, noteFilings]) {
    const twice = Sql`SELECT id FROM ${quoteIdent(table.name)} GROUP BY id HAVING count(*) > 1`
    expect(db.prepare(twice).all(), table.name).toEqual([])
  }
  await server.stop()
})

test('the server can read the text on the card in the sample picture', async () => {
  const picture = await readFile(join(PICTURES, 'crumble-card.webp'))
  expect(await readPicture(picture)).toEqual({ words: CRUMBLE_CARD })
})
