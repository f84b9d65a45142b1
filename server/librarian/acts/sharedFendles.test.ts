import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { refileResponseSchema } from '@fendles/core/wire/refile'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openSharers, type Sharer } from '../../sharing/testSharers'
import { librarian_acts } from '../../storage/serverTables'
import { startTestServer, type TestServer } from '../../testServer'
import type { ProposedAct } from './proposedAct'

let server: TestServer
let nora: Sharer
let elias: Sharer
let trips: FendleId
let lakes: FendleId
let note: NoteId

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/** Nora's "Trips" contains only a note by Elias, who also has the note on a fendle of his own. */
beforeEach(async () => {
  ;({ nora, elias } = await openSharers(server))
  trips = await nora.fendle('Trips')
  await nora.share({ kind: 'fendle', id: trips }, elias)
  await elias.answer()
  lakes = await elias.fendle('Lakes')
  note = await elias.note('The lake', trips, lakes)
})

async function propose({ userId: account, rows }: Sharer, act: ProposedAct) {
  const { librarian } = server.context
  const id = await librarian.proposeActs({ account, source: 'fill', title: 'Test', acts: [act] })
  const actIds = rows.where(librarian_acts, Sql`"change_set_id" = ?`, id).map((one) => one.id)
  return {
    apply: () => librarian.applyActs({ account, actIds, by: 'person' }),
    undo: () => librarian.undoActs({ account, actIds }),
  }
}

test('takes a note off its owner’s fendles, but not off other people’s', async () => {
  const change = await propose(elias, { opType: 'unfile_items', payload: { itemIds: [note] } })
  await change.apply()
  expect(elias.fendlesOf(note)).toEqual([trips])
  await change.undo()
  expect(elias.fendlesOf(note).sort()).toEqual([trips, lakes].sort())
})

test('doesn’t delete or merge a fendle that contains another person’s note', async () => {
  const other = await nora.fendle('Journeys')
  const payload = { sourceCategoryId: trips, targetCategoryId: other }
  for (const [act, message] of [
    [{ opType: 'delete_category', payload: { categoryId: trips } }, 'This fendle isn’t empty.'],
    [
      { opType: 'merge_categories', payload },
      'Others have notes on this fendle, so it can’t be merged.',
    ],
  ] satisfies [ProposedAct, string][]) {
    const refused = { count: 0, failed: [{ message }] }
    expect(await (await propose(nora, act)).apply()).toMatchObject(refused)
    expect(elias.fendlesOf(note).sort()).toEqual([trips, lakes].sort())
  }
})

test.each([
  ['soon', 0, 'editor', []],
  ['later', 100_000, undefined, [{ message: 'This fendle is no longer shared.' }]],
])('says so if undoing a merge %s doesn’t share the fendle again', async (_, ms, role, partly) => {
  const [maps, other] = [await nora.fendle('Maps'), await nora.fendle('Journeys')]
  await nora.share({ kind: 'fendle', id: maps }, elias)
  await elias.answer()
  const payload = { sourceCategoryId: maps, targetCategoryId: other }
  const merge = await propose(nora, { opType: 'merge_categories', payload })
  await merge.apply()
  server.context.db.prepare(Sql`UPDATE shares SET ended_at = ended_at - ?`).run(ms)
  expect(await merge.undo()).toMatchObject({ count: 1, partly })
  expect(elias.sees().Maps).toBe(role)
})

test('doesn’t ask about people who could see a fendle that was deleted after the proposal', async () => {
  const diary = await nora.fendle('Diary')
  const secret = await nora.note('Secret', diary)
  const fendle = { fendleKey: newId(), name: 'Lakes', description: null, parentId: trips }
  const acts: ProposedAct[] = [
    { opType: 'reparent_category', payload: { categoryId: diary, parentId: trips } },
    { opType: 'file_cluster', payload: { ...fendle, itemIds: [secret], unfileFromOthers: true } },
  ]
  const proposal = { account: nora.userId, source: 'librarian', title: 'Test', acts } as const
  const id = await server.context.librarian.proposeActs(proposal)
  await nora.push({ entity: 'category', entityId: trips, op: 'delete' })
  const actionIds = nora.rows.idsWhere(librarian_acts, Sql`"change_set_id" = ?`, id)
  const { status } = await nora.post(paths.librarian.applyChangeSet(id ?? ''), { actionIds })
  expect(status).toBe(200)
})

test('a plan for new fendles never includes changes to a shared fendle', async () => {
  const { userId: account } = nora
  const itemIds = [await nora.note('The sea')]
  const inside = { fendleKey: newId(), name: 'Seas', description: '', parentId: trips }
  const acts: ProposedAct[] = [
    { opType: 'file_cluster', payload: { ...inside, itemIds, unfileFromOthers: true } },
    { opType: 'delete_category', payload: { categoryId: trips } },
  ]
  await server.context.librarian.proposeActs({ account, source: 'rebuild', title: 'Test', acts })
  const answer = await nora.ask(paths.librarian.changeSets)
  expect(await answer.json()).toEqual({ changeSets: [] })
})

test('treats a note that is only on somebody else’s fendle as filed', async () => {
  await elias.allowAi()
  const itemId = await elias.note('The sea', trips)
  const answer = await elias.post(paths.librarian.refile, { itemIds: [itemId] })
  expect(refileResponseSchema.parse(answer.body).results).toMatchObject([
    { outcome: 'already_filed', fendleName: 'Trips' },
  ])
  expect(elias.fendlesOf(itemId)).toEqual([trips])
})
