/*
 * Checks against a running test server that a change which would show members more notes is
 * refused until the request names those members in `told`. Each row of the table prepares such a
 * request, which is sent twice: first as prepared, then with Elias in `told`. Two separate tests
 * cover restores that send no `told` at all and a rebuild planned before its fendle was shared.
 * One server serves all the tests, and each test opens its own set of people.
 */
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { at as itemAt } from '@fendles/core/values/at'
import { othersWouldSeeSchema } from '@fendles/core/wire/othersWouldSee'
import { paths } from '@fendles/core/wire/paths'
import { NO_CONTENTS } from '@fendles/core/wire/restoreFendle'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ProposedAct } from '../librarian/acts/proposedAct'
import { fendleOp } from '../operations/testAccount'
import { librarian_acts } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'
import { openSharers } from './testSharers'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

type Library = Awaited<ReturnType<typeof openLibrary>>

/**
 * Nora has the fendles "Diary" and "Soil". "Diary" contains a note and the fendle "Letters", which contains another
 * note. Nothing is shared yet.
 */
async function openLibrary() {
  const { nora, elias } = await openSharers(server)
  const [diary, soil] = [await nora.fendle('Diary'), await nora.fendle('Soil')]
  const inner = await nora.fendle('Letters', diary)
  const plan = await nora.note('Divorce plan', diary)
  const letter = await nora.note('To my sister', inner)
  const account = nora.userId
  const { librarian } = server.context

  // Only the change set's id comes back from the proposal, so the ids of its acts are read from
  // the stored rows.
  async function propose(source: 'librarian' | 'rebuild', ...acts: ProposedAct[]) {
    const id = String(await librarian.proposeActs({ account, source, title: 'Test', acts }))
    const stored = nora.rows.where(librarian_acts, Sql`"change_set_id" = ?`, id)
    return { id, actIds: stored.map((act) => act.id) }
  }
  return {
    nora,
    elias,
    diary,
    inner,
    soil,
    plan,
    letter,
    propose,
    // Returns the id of the first act only, so a caller that wants to undo a single action should
    // pass one act.
    async applyActs(...acts: ProposedAct[]) {
      const { id, actIds } = await propose('librarian', ...acts)
      await librarian.applyActs({ account, actIds, by: 'person' })
      return { id, actId: itemAt(actIds, 0) }
    },
    async share(id: FendleId) {
      await nora.share({ kind: 'fendle', id }, elias)
      await elias.answer()
    },
  }
}

const filing = (itemId: NoteId, ...categoryIds: FendleId[]): ProposedAct => ({
  opType: 'set_item_categories',
  payload: { itemId, categoryIds },
})

/** Shares a fendle, and returns a request that would then show Elias more notes. */
type PrepareRequest = (library: Library) => Promise<{ path: string; body?: object }>

/**
 * The acts are proposed while nothing is shared and Soil is shared afterwards, so applying them is
 * the step that would reveal notes.
 */
const apply =
  (actsOf: (library: Library) => ProposedAct[]): PrepareRequest =>
  async (library) => {
    const { id } = await library.propose('librarian', ...actsOf(library))
    await library.share(library.soil)
    return { path: paths.librarian.applyChangeSet(id) }
  }

// The number is how many more notes Elias would see. Filing "Divorce plan" on Soil shows 1, while
// merging or moving Diary into Soil also brings the letter inside "Letters", which makes 2.
test.each<[string, number, PrepareRequest]>([
  ['a note is filed', 1, apply(({ plan, diary, soil }) => [filing(plan, diary, soil)])],
  [
    'two fendles are merged',
    2,
    apply(({ diary: sourceCategoryId, soil: targetCategoryId }) => [
      { opType: 'merge_categories', payload: { sourceCategoryId, targetCategoryId } },
    ]),
  ],
  [
    'a fendle is moved',
    2,
    apply(({ diary: categoryId, soil: parentId }) => [
      { opType: 'reparent_category', payload: { categoryId, parentId } },
    ]),
  ],
  [
    'a change is undone',
    1,
    async (library) => {
      const { plan, soil, diary } = library
      // The note goes to Soil and then to Diary alone, before Soil is shared. Undoing the second
      // filing puts it back on Soil, where Elias would see it.
      await library.applyActs(filing(plan, soil))
      const { actId } = await library.applyActs(filing(plan, diary))
      await library.share(soil)
      return { path: paths.librarian.undoAction(actId) }
    },
  ],
  [
    'a merge is undone',
    1,
    async (library) => {
      const payload = { sourceCategoryId: library.soil, targetCategoryId: library.diary }
      const outer = await library.nora.fendle('House')
      // Soil has to lie inside House before the merge. The merge takes "Secret" to Diary, so House
      // is shared without it, and undoing the merge would bring Soil back into House with that one
      // note.
      await library.nora.push(fendleOp(library.soil, { name: 'Soil', parentId: outer }))
      await library.nora.note('Secret', library.soil)
      const { id } = await library.applyActs({ opType: 'merge_categories', payload })
      await library.share(outer)
      return { path: paths.librarian.undoChangeSet(id) }
    },
  ],
  [
    'a deleted note is restored',
    1,
    async ({ nora, soil, share }) => {
      const entityId = await nora.note('Secret', soil)
      // The deletion comes before the share, so Elias has never had access to the note.
      await nora.push({ entity: 'item', entityId, op: 'delete' })
      await share(soil)
      // The empty `told` matters: a restore without the field succeeds and files the note in the
      // Inbox, as the older app's test below shows.
      return { path: paths.note.restore, body: { ids: [entityId], told: [] } }
    },
  ],
  [
    'a deleted fendle is restored',
    1,
    async ({ nora, soil, share }) => {
      const id = await nora.fendle('Private', soil)
      const itemId = await nora.note('Secret', id)
      await nora.push({ entity: 'category', entityId: id, op: 'delete' })
      await share(soil)
      // The request itself lists the notes to put back on the fendle. "Private" lies inside the
      // shared Soil, so its one note would become visible to Elias.
      const memberships = [{ itemId, assignedBy: 'user' }]
      return { path: paths.fendle.restore(id), body: { ...NO_CONTENTS, memberships } }
    },
  ],
])(
  'when %s, members see more notes only after the owner has been told',
  async (_, notes, prepare) => {
    const library = await openLibrary()
    const { nora, elias } = library
    const { path, body } = await prepare(library)
    // Taken before the first request, to prove that the refusal changed nothing and to count the
    // gain after the second.
    const before = elias.mayRead()

    const refused = await nora.post(path, body)
    // Undoing a single action gives 422, because the app would treat 409 as "already undone".
    expect(refused.status).toBe(path.includes('/actions/') ? 422 : 409)
    const { people, message } = othersWouldSeeSchema.parse(refused.body)
    expect(people).toMatchObject([{ userId: elias.userId, notes }])
    expect(message).toMatch(/^Elias.* would see \d notes?\. Nothing was changed\.$/i)
    expect(elias.mayRead()).toEqual(before)

    // Spreading an undefined body adds nothing, so the cases without one send only `told`.
    const done = await nora.post(path, { ...body, told: [elias.userId] })
    expect(done.status).toBe(200)
    // Polled, so the test also passes if Elias's access follows shortly after the response.
    await expect.poll(() => elias.mayRead().length).toBe(before.length + notes)
  },
)

test('if an older app restores a shared fendle, members see it again, but a restored note stays private', async () => {
  const { nora, elias, mia } = await openSharers(server)
  const trip = await nora.fendle('Trip')
  const noteId = await nora.note('Tickets', trip)
  await nora.share({ kind: 'fendle', id: trip }, elias)
  await elias.answer()
  await nora.push({ entity: 'category', entityId: trip, op: 'delete' })
  const memberships = [{ itemId: noteId, assignedBy: 'user' }]
  const body = { ...NO_CONTENTS, memberships }
  // No `told` is sent, as from an older app, yet the restore succeeds and Elias gets the note
  // back.
  expect((await nora.post(paths.fendle.restore(trip), body)).status).toBe(200)
  await expect.poll(elias.mayRead).toEqual([noteId])

  await nora.push({ entity: 'item', entityId: noteId, op: 'delete' })
  await expect.poll(elias.mayRead).toEqual([])
  // Mia joins while the note is deleted, so the last check covers both an earlier member and a new
  // one.
  await nora.share({ kind: 'fendle', id: trip }, mia)
  await mia.answer()
  expect((await nora.post(paths.note.restore, { ids: [noteId] })).status).toBe(200)
  // The note returns to the Inbox instead of Trip, which is why neither member can read it.
  expect(nora.fendleNamesOf(noteId)).toEqual(['Inbox'])
  expect([...elias.mayRead(), ...mia.mayRead()]).toEqual([])
})

test('a planned rebuild moves no notes into or out of fendles that have been shared since', async () => {
  const { nora, elias, diary, soil, plan, propose, share } = await openLibrary()
  const list = await nora.note('School list', soil)
  const file = (categoryId: FendleId, itemId: NoteId): ProposedAct => ({
    opType: 'file_cluster',
    payload: {
      itemIds: [itemId],
      unfileFromOthers: true,
      filesIntoExisting: true,
      existingCategoryId: categoryId,
    },
  })
  // One act would move a note into Soil and the other would move one out. Both are planned before
  // Soil is shared, so the share has to be noticed when they are applied.
  const { actIds } = await propose('rebuild', file(soil, plan), file(diary, list))
  await share(soil)
  const account = nora.userId
  const { failed } = await server.context.librarian.applyActs({ account, actIds, by: 'person' })
  expect(failed).toHaveLength(2)
  // Elias sees just the note that was on Soil all along: "Divorce plan" didn't come in and "School
  // list" didn't leave.
  expect(elias.mayRead()).toEqual([list])
})
