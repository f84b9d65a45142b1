import { newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { shared_fendle_suggestions } from '@fendles/core/schema/suggestionTables'
import { paths } from '@fendles/core/wire/paths'
import { refileResponseSchema } from '@fendles/core/wire/refile'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { fendlesOfNote } from '../operations/noteFilings'
import {
  fendleOp,
  noteOp,
  openTestAccount,
  type TestAccount,
  type TestOp,
} from '../operations/testAccount'
import { openSharers } from '../sharing/testSharers'
import { startTestServer, type TestServer } from '../testServer'

let server: TestServer
let anna: TestAccount
let [garden, kitchen] = ['', '']

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/** Anna allows AI and has two notes about plums on her fendle "Garden". */
beforeEach(async () => {
  anna = await openTestAccount(server)
  ;[garden, kitchen] = [newId(), newId()]
  await anna.allowAi()
  const [one, other] = [newId(), newId()]
  await anna.push(
    fendleOp(garden, { name: 'Garden', parentId: null }),
    fendleOp(kitchen, { name: 'Kitchen', parentId: null }),
    write(one, 'The plums are ripe'),
    filing(one, garden),
    write(other, 'Prune the plum tree in summer'),
    filing(other, garden),
  )
})

const write = (id: string, content: string) => noteOp(id, { content, source: 'text' })

function filing(id: string, categoryId: string, rest: Partial<TestOp> = {}): TestOp {
  return { entity: 'item_category', entityId: id, payload: { categoryId }, ...rest }
}

function correction(id: string, change: object): TestOp {
  const payload = { itemId: id, itemContent: '', oldValue: null, newValue: null, ...change }
  return { entity: 'correction', entityId: id, payload }
}

function move(id: string, from: string[], to: string[]): TestOp {
  const values = { oldValue: from, newValue: to, expectedCategoryIds: from }
  return correction(id, { field: 'categories', ...values })
}

async function add(content: string): Promise<string> {
  const id = newId()
  await anna.push(write(id, content))
  await expect.poll(() => statusOf(id)).not.toBe('pending')
  return id
}

const statusOf = (id: string) => anna.rows.find(notes, id)?.classification_status

function fendlesOf(id: string): string[] {
  return anna.rows
    .where(noteFilings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
    .map(({ category_id }) => category_id)
}

const isGuess = (id: string) => anna.rows.find(notes, id)?.classification_is_guess === 1

test('files a new note on the fendle of similar notes, and marks it as a guess until the person confirms it', async () => {
  const plums = await add('Plum jam for Lisa')
  expect([fendlesOf(plums), isGuess(plums)]).toEqual([[garden], true])
  const done = { classification_status: 'classified', processing_step: 'done', title: null }
  expect(anna.rows.find(notes, plums)).toMatchObject(done)

  await anna.push(correction(plums, { field: 'confirm' }))
  expect([fendlesOf(plums), isGuess(plums)]).toEqual([[garden], false])
})

test.each([
  ['a note about something new', 'Renew the passport'],
  ['a note with only common words', 'Call them back about it tomorrow'],
  ['a note with only a web address', 'https://plum.example/plum'],
  ['a note that fits two fendles equally well', 'Lamps for the kitchen and the garden'],
])('leaves %s in the Inbox, and doesn’t mark that as a guess', async (_what, content) => {
  const id = await add(content)
  expect([fendlesOf(id), isGuess(id)]).toEqual([[anna.inboxId], false])
})

test('files daily notes together, and no other note with them', async () => {
  const [diary, daily] = [newId(), newId()]
  const days = ['2026-03-01', '2026-03-02', '2026-03-03'].map((day) => [newId(), day] as const)
  await anna.push(
    fendleOp(diary, { name: 'Diary', parentId: null }),
    ...days.flatMap(([id, title]) => [
      noteOp(id, { title, content: 'Yoga with Lisa', source: 'text' }),
      filing(id, diary),
    ]),
    noteOp(daily, { title: '2026-03-04', content: 'Painted the fence', source: 'text' }),
  )
  await expect.poll(() => fendlesOf(daily)).toEqual([diary])
  expect(fendlesOf(await add('Yoga mats for Lisa'))).toEqual([anna.inboxId])
  expect(fendlesOf(await add('2 May 2026\nPick plums'))).toEqual([garden])
})

test('files the next similar note where the person moved the last one', async () => {
  const first = await add('Plum cake with cinnamon')
  expect(await anna.outcomes(move(first, [garden], [kitchen]))).toEqual(['applied'])
  expect(fendlesOf(await add('More plums for the cake'))).toEqual([kitchen])
  const unknown = await add('Bicycle pump')
  await anna.push(move(unknown, [anna.inboxId], [kitchen]))
  expect(fendlesOf(await add('The bicycle needs air'))).toEqual([kitchen])
})

test('doesn’t learn from its own guesses', async () => {
  for (let count = 0; count < 8; count++) await add('Plum jam for Lisa')
  expect(fendlesOf(await add('Jam for Lisa'))).toEqual([anna.inboxId])
})

test('respects a choice that the person made before they knew of the guess', async () => {
  const moved = await add('Plum stones')
  expect(await anna.outcomes(move(moved, [], [kitchen]))).toEqual(['applied'])
  expect(fendlesOf(moved)).toEqual([kitchen])

  const clientUpdatedAt = new Date().toISOString()
  const chutney = await add('Plum chutney')
  await anna.push(filing(chutney, kitchen, { clientUpdatedAt }))
  expect([fendlesOf(chutney), isGuess(chutney)]).toEqual([[kitchen], false])
  // A fendle that the person has chosen isn't replaced like a guess.
  await anna.push(move(chutney, [], [garden]))
  expect(fendlesOf(chutney).sort()).toEqual([kitchen, garden].sort())
})

test('on request, files notes that are on no fendle and returns where they went', async () => {
  const [rejected, filed, unknown] = [await add('Plum pudding'), await add('Plum soup'), newId()]
  const [loose, puddings] = [newId(), newId()]
  await anna.push(fendleOp(puddings, { name: 'Plum pudding', parentId: garden }))
  await anna.push(write(loose, 'Pudding'), filing(loose, kitchen))
  await anna.push(move(loose, [kitchen], []), move(rejected, [garden], []))
  const ask = async () => {
    const body = { itemIds: [loose, rejected, filed, unknown] }
    const answer = await anna.ask(paths.librarian.refile, { method: 'POST', body })
    const { results } = refileResponseSchema.parse(await answer.json())
    return results.map(({ outcome, fendleName }) => [outcome, fendleName])
  }
  const unchanged = [
    ['already_filed', 'Garden'],
    ['not_sent', null],
  ]
  // The person removed `rejected` from "Garden", so it isn't filed there or on
  // "Plum pudding" inside "Garden".
  expect(await ask()).toEqual([['filed', 'Plum pudding'], ['filed', 'Inbox'], ...unchanged])
  expect(isGuess(rejected)).toBe(false)
  expect(await ask()).toEqual([
    ['already_filed', 'Plum pudding'],
    ['already_filed', 'Inbox'],
    ...unchanged,
  ])
})

test('doesn’t file notes until the person has allowed AI', async () => {
  anna = await openTestAccount(server)
  const id = newId()
  await anna.push(write(id, 'Soup'))
  expect(statusOf(id)).toBe('pending')
  const body = { itemIds: [id] }
  const refused = await anna.ask(paths.librarian.refile, { method: 'POST', body })
  expect([refused.status, await refused.json()]).toMatchObject([
    403,
    { error: 'ai_consent_required' },
  ])
  await anna.allowAi()
  await expect.poll(() => fendlesOf(id)).toEqual([anna.inboxId])
})

test('files a new note while a large library is still being indexed, but no imported notes', async () => {
  const { db } = server.context
  const first = await add('Plum compote')
  const copy = (table: string, changes: Record<string, Sql>, of: Sql) => {
    const all = db.prepare(Sql`SELECT name FROM pragma_table_info(?)`).all(table)
    const columns = all.map(({ name }) => quoteIdent(String(name)))
    const values = all.map(({ name }) => changes[String(name)] ?? quoteIdent(String(name)))
    db.prepare(Sql`WITH RECURSIVE
        number AS (SELECT 1 AS n UNION ALL SELECT n + 1 FROM number WHERE n < 20000),
        letter AS (SELECT 1 AS l UNION ALL SELECT l + 1 FROM letter WHERE l < 100)
      INSERT INTO ${quoteIdent(table)} (${joinSql(columns)})
      SELECT ${joinSql(values)} FROM ${quoteIdent(table)}, number
      WHERE ${of} = ? AND deleted_at IS NULL`).run(first)
  }
  const manyWords = Sql`(SELECT group_concat('x' || hex(n * l * 7919), ' ') FROM letter)`
  const chosen = { classification_is_guess: Sql`0` }
  copy('items', { id: Sql`'0-' || n`, content: manyWords, ...chosen }, Sql`id`)
  const filed = { id: Sql`'0-' || n`, item_id: Sql`'0-' || n`, category_id: quoteText(kitchen) }
  copy('item_categories', filed, Sql`item_id`)

  const imported = newId()
  await anna.push(noteOp(imported, { content: 'Plum tart', source: 'import' }))
  const id = await add('Plum crumble')
  expect(fendlesOf(id)).toEqual([garden])
  expect(statusOf(imported)).toBe('pending')
  const unread = db.prepare(Sql`SELECT count(*) AS count FROM filing_word_changes`).get()
  expect(unread?.count).toBeGreaterThan(100)
})

test('suggests a shared fendle instead of filing a note where others would read it, unless they can already', async () => {
  const invitation = { email: 'ben@example.test', role: 'reader' }
  await anna.ask(paths.sharing.shares('fendle', garden), { method: 'POST', body: invitation })
  const id = await add('Plums for the plum cake')
  expect(fendlesOf(id)).toEqual([anna.inboxId])
  const offer = () => anna.rows.find(shared_fendle_suggestions, pairId(id, garden))
  expect(offer()).toMatchObject({ dismissed_at: null, taken_at: null })
  await anna.push(filing(id, garden))
  expect(offer()?.taken_at).not.toBeNull()

  const [orchard, filed] = [newId(), newId()]
  await anna.push(
    fendleOp(orchard, { name: 'Orchard', parentId: garden }),
    write(filed, 'Plums for the plum tart'),
    filing(filed, orchard),
  )
  await expect.poll(() => statusOf(filed)).not.toBe('pending')
  expect(anna.rows.find(shared_fendle_suggestions, pairId(filed, garden))).toBeUndefined()
})

test('suggests a fendle shared by others for a similar note', async () => {
  const { nora, elias } = await openSharers(server)
  const orchard = await nora.fendle('Orchard')
  for (const words of ['Apples from the orchard', 'Prune the apple tree']) {
    await nora.note(words, orchard)
  }
  await nora.share({ kind: 'fendle', id: orchard }, elias)
  await elias.answer()
  await expect.poll(() => Object.keys(elias.sees())).toHaveLength(3)
  await elias.allowAi()
  const id = await elias.note('Which apple tree for a small orchard?')
  const copy = await elias.note('Prune the apple tree')
  const offersFor = (note: string) =>
    elias.rows.where(shared_fendle_suggestions, Sql`"item_id" = ?`, note)
  const offers = () => offersFor(id)
  await expect.poll(() => offers().map((offer) => offer.category_id)).toEqual([orchard])
  expect(fendlesOfNote(elias, id)).toEqual([elias.inboxId])
  await expect.poll(() => fendlesOfNote(elias, copy)).toEqual([elias.inboxId])
  expect(offersFor(copy)).toEqual([])
})
