/*
 * Drives sharing from request to result against one running server, which the tests share together
 * with its database. The tests open their own people, who act through requests such as sharing,
 * answering, ending and restoring. Results are then read at two speeds: rights on the server must
 * be right as soon as a request has returned, so they are checked directly, while the copies on a
 * person's device arrive later and are mostly polled. A check that polls where access must end at
 * once would hide a delay, so keep the two kinds apart.
 */
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { ended_shares, shared_note_access } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { NO_CONTENTS } from '@fendles/core/wire/restoreFendle'
import { type ShareTarget, sharedByMeSchema } from '@fendles/core/wire/sharing'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fendleOp, noteOp } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'
import { fendleRights, noteRights } from './rights'
import { MAX_PEOPLE_IN_REQUEST } from './sharedFendles'
import { openSharer, openSharers, type Sharer } from './testSharers'

/**
 * Assigned in `beforeAll`, so helpers such as `shareTrips` can use it only while tests run, not
 * while the test tables are being built.
 */
let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/** Nora shares the fendle "Trips" with Elias. It has an inner fendle, and there is a note on each. */
async function shareTrips(role: 'editor' | 'reader' = 'editor') {
  const people = await openSharers(server)
  const { nora, elias } = people
  const trips = await nora.fendle('Trips')
  const italy = await nora.fendle('Italy', trips)
  const lake = await nora.note('The lake', trips)
  // Rome is on the inner fendle, so Elias can reach it only because sharing “Trips” also covers
  // what is nested in it.
  const rome = await nora.note('Rome', italy)
  const fendle = { kind: 'fendle', id: trips } as const
  await nora.share(fendle, elias, role)
  await elias.answer()
  const all = { Trips: role, Italy: role, 'The lake': role, Rome: role }
  // Waits until all four copies have arrived. Without this, a later check for something missing
  // could pass just because the copies were still on their way.
  await expect.poll(elias.sees).toEqual(all)
  return { ...people, trips, italy, lake, rome, fendle, all }
}

test('shares a fendle with everything in it, and keeps the copies up to date', async () => {
  const { nora, elias, mia, trips, italy, lake, all } = await shareTrips('reader')
  expect(mia.sees()).toEqual({})
  expect(elias.people(trips)).toEqual({ nora: 'owner', elias: 'reader' })
  expect(nora.people(trips)).toEqual({ nora: 'owner', elias: 'reader' })
  // For fendles inside a shared one, people aren't listed again.
  expect(elias.people(italy)).toEqual({})

  await nora.note('The sea', trips)
  await nora.push(
    noteOp(lake, { content: 'The lake at night', contentBase: 'The lake' }),
    fendleOp(italy, { name: 'Sicily' }),
  )
  // “Private” and its note are never expected in what Elias sees. `toEqual` compares the whole
  // object, so a leaked title would fail the check below.
  const private_ = await nora.fendle('Private')
  await nora.note('A secret', private_)
  // What a person sees is keyed by title, so renamed things appear under a new key. Of the four
  // entries, “The lake” and “Italy” are dropped, which leaves “Trips” and “Rome”. Adding the two
  // new names and “The sea” gives five.
  const { 'The lake': _, Italy: __, ...rest } = all
  const expected = { ...rest, Sicily: 'reader', 'The lake at night': 'reader', 'The sea': 'reader' }
  await expect.poll(elias.sees).toEqual(expected)
  // The two are “The lake at night” and “The sea”. “Rome” is on the inner fendle, so it doesn't
  // count as a link of “Trips”.
  expect(elias.links(trips)).toHaveLength(2)

  // Access ends immediately for what leaves the shared fendle.
  await nora.push(fendleOp(italy, { parentId: private_ }), {
    entity: 'item_category',
    entityId: lake,
    payload: { categoryId: trips },
    op: 'delete',
  })
  // Checked without polling, because the rights must be gone when the push returns. The one note
  // left is “The sea”: “Rome” went with the moved fendle, and the lake was taken off “Trips”.
  expect(elias.mayRead()).toHaveLength(1)
  await expect.poll(elias.sees).toEqual({ Trips: 'reader', 'The sea': 'reader' })
  // Moving an inner fendle out is reported to the member as “stopped”, although nobody ended a
  // share. The note that was taken off has no entry here.
  expect(elias.ends()).toEqual({ Sicily: 'stopped' })
})

test('removing a member ends their access immediately, and undo restores it', async () => {
  const { nora, elias, fendle, trips, lake, all } = await shareTrips()
  const { db } = server.context
  expect(noteRights(db, elias.userId, lake)).toMatchObject({ role: 'editor', ownerId: nora.userId })
  // Falls back to 0 when Elias has no access row for the lake, so a missing row after the undo
  // would fail the comparison with `before`.
  const revision = () => elias.rows.find(shared_note_access, lake)?.access_revision ?? 0
  const before = revision()

  const ended = await nora.end(fendle, elias)
  expect(elias.mayRead()).toEqual([])
  expect(await (await elias.ask(paths.note.link(lake))).json()).toEqual({ state: 'ended' })
  expect(noteRights(db, elias.userId, lake)).toBeNull()
  expect(fendleRights(db, elias.userId, trips)).toBeNull()
  expect(elias.ends()).toEqual({ Trips: 'removed' })
  // The device loses the visible copies first in this test's order of checks. `traces` is polled
  // separately, so that leftovers which `sees` doesn't show are caught too.
  await expect.poll(elias.sees).toEqual({})
  await expect.poll(elias.traces).toEqual([])

  expect((await nora.restore(fendle, [ended])).status).toBe(200)
  await expect.poll(elias.sees).toEqual(all)
  expect(elias.ends()).toEqual({})
  // Devices ignore access unless its revision is higher than that of the access they lost.
  expect(revision()).toBeGreaterThan(before)

  // Everything is sent again after an undo, because the device may already have deleted its copies.
  const sent = () => {
    const ofCopy = Sql`object_type = 'shared_note_copies' AND object_id = ?`
    // Without a log entry this is NaN, and no comparison with NaN is true, so the poll below keeps
    // waiting instead of passing by accident.
    return Number(db.prepare(Sql`SELECT op_id FROM sync_log WHERE ${ofCopy}`).get(lake)?.op_id)
  }
  const sentBefore = sent()
  // The inner call finishes first, so the share ends and is restored with no wait for the device
  // in between. Elias may see the same things throughout, which is why the higher `op_id` is
  // needed as proof that the copy was sent again.
  await nora.restore(fendle, [await nora.end(fendle, elias)])
  await expect.poll(sent).toBeGreaterThan(sentBefore)
  await expect.poll(elias.sees).toEqual(all)
})

test('undoing the removal of a member doesn’t add a second share if they have been invited again', async () => {
  const { nora, elias, fendle } = await shareTrips()
  const removed = await nora.end(fendle, elias)
  await nora.share(fendle, elias, 'reader')
  await nora.restore(fendle, [removed])
  const { shares } = await nora.listing(fendle)
  // Elias doesn't answer the second invitation, yet exactly one active share is expected. Its role
  // is “reader” from that invitation, not “editor” from the share that was removed.
  expect(shares.map(({ state, role }) => [state, role])).toEqual([['active', 'reader']])
})

test('a member’s note leaves all its fendles when the owner stops sharing them, and undo returns it to all of them', async () => {
  const { nora, elias, fendle, trips, italy } = await shareTrips()
  const tent = await elias.note('My tent', trips, italy)
  await expect.poll(nora.sees).toEqual({ 'My tent': 'editor' })
  // `removed` lists the shares that ended and `endingId` names this particular stop. Both go into
  // the undo, which also has to find the notes that this stop sent back.
  const { removed, endingId } = await nora.stop(fendle)
  // A note that has lost its last fendle goes to its writer's inbox, so it is never left without a
  // place here.
  expect(elias.fendlesOf(tent)).toEqual([elias.inboxId])
  await nora.restore(fendle, removed, endingId)
  // Both sides are sorted because the order of a note's fendles doesn't matter, only that both are
  // back.
  expect(elias.fendlesOf(tent).toSorted()).toEqual([trips, italy].toSorted())
})

test('tells the owner how many notes are back after an undo, and why others aren’t', async () => {
  const { nora, elias, fendle, trips, italy } = await shareTrips()
  const books = { kind: 'fendle', id: await nora.fendle('Books') } as const
  await nora.share(books, elias)
  await elias.answer()
  await elias.note('My tent', trips)
  await elias.note('My villa', italy)
  await elias.note('My novel', books.id)
  // Sharing of “Books” ends too, but that isn’t undone, so the note on it isn’t counted.
  await nora.stop(books)
  const { removed, endingId } = await nora.stop(fendle)
  // Deletes the inner fendle while sharing is off, so “My villa” has nowhere to return to.
  await nora.push(fendleOp(italy, {}, { op: 'delete' }))
  const { notes } = (await nora.restore(fendle, removed, endingId)).body
  // “My tent” can return to “Trips” and counts as `restored`. “My villa” counts as `fendleGone`,
  // because “Italy” was deleted in the meantime.
  expect(notes).toEqual({ restored: 1, kept: 0, deleted: 0, writerNotBack: 0, fendleGone: 1 })
})

test('shows members’ notes on a shared fendle, but they still belong to the members', async () => {
  const { nora, elias, mia, fendle, trips } = await shareTrips()
  await nora.share(fendle, mia, 'reader')
  await mia.answer()
  const tent = await elias.note('My tent', trips)
  await expect.poll(nora.sees).toEqual({ 'My tent': 'editor' })
  // Mia's role on Elias's note follows from her own role on the fendle, so she reads it while Nora
  // may edit it.
  await expect.poll(mia.sees).toMatchObject({ 'My tent': 'reader' })
  // “The lake” is on “Trips” too, but it is Nora's own note. Her links list only what others put
  // there.
  expect(nora.links(trips)).toEqual([tent])
  expect(elias.fendlesOf(tent)).toEqual([trips])

  // The notes of a removed member stay on the fendle, and the member can still see who reads them.
  await nora.end(fendle, elias)
  expect(elias.fendlesOf(tent)).toEqual([trips])
  expect(elias.people(trips)).toEqual({ nora: 'owner', mia: 'reader' })
  expect(mia.sees()).toMatchObject({ 'My tent': 'reader' })

  // When the fendle is no longer shared with anybody, the note returns to its writer.
  const { removed, endingId } = await nora.stop(fendle)
  expect(elias.fendlesOf(tent)).toEqual([elias.inboxId])
  expect(nora.mayRead()).toEqual([])
  expect(mia.mayRead()).toEqual([])
  expect(elias.people(trips)).toEqual({})

  const back = await nora.restore(fendle, removed, endingId)
  // `kept` counts the notes that are back although their writer is no longer a member.
  const counts = { restored: 0, kept: 1, deleted: 0, writerNotBack: 0, fendleGone: 0 }
  expect(back.body).toEqual({ notes: counts })
  // The note returns to the fendle although its writer has no access to it, just as it had stayed
  // there after his removal.
  expect(elias.fendlesOf(tent)).toEqual([trips])
  await expect.poll(mia.sees).toMatchObject({ 'My tent': 'reader' })
})

// The last value says whether the note is still on the fendle afterwards. It decides the expected
// result both after leaving and after joining again.
test.each([
  ['leave their notes on the fendle', 'keep', true],
  ['take their notes along', 'take', false],
] as const)('a person who leaves a fendle can %s', async (_what, notes, stays) => {
  const { nora, elias, fendle, trips } = await shareTrips()
  const tent = await elias.note('My tent', trips)
  await expect.poll(nora.sees).toEqual({ 'My tent': 'editor' })
  await elias.leave(fendle, notes)
  expect(elias.mayRead()).toEqual([])
  expect(elias.ends()).toEqual({ Trips: 'left' })
  expect(elias.fendlesOf(tent)).toEqual([stays ? trips : elias.inboxId])
  // Nora's own notes aren't part of `mayRead`, so the result is just Elias's note or nothing.
  expect(nora.mayRead()).toEqual(stays ? [tent] : [])
  expect((await nora.shareOf(fendle, elias))?.state).toBe('left')

  // After a new invitation, notes that were taken along don't come back by themselves.
  await nora.share(fendle, elias)
  // `toMatchObject` also compares the length of arrays, so the new invitation must take the place
  // of the share that was left, not appear beside it.
  expect((await nora.listing(fendle)).shares).toMatchObject([{ state: 'invited' }])
  await elias.answer()
  expect(elias.fendlesOf(tent)).toEqual([stays ? trips : elias.inboxId])
})

test.each<
  [string, (people: { nora: Sharer; elias: Sharer }, italy: ShareTarget) => Promise<unknown>]
>([
  ['their writer takes them along', ({ elias }, italy) => elias.leave(italy, 'take')],
  ['its owner stops sharing it', ({ nora }, italy) => nora.stop(italy)],
])(
  'notes leave an inner fendle when %s, but stay on the outer one where they were left before',
  async (_how, end) => {
    const { nora, elias, fendle, trips, italy } = await shareTrips()
    const tent = await elias.note('My tent', trips)
    // Elias leaves “My tent” on the outer fendle and then joins only the inner one. The two notes
    // are thus on their fendles because of different memberships, and ending the second must not
    // move the first.
    await elias.leave(fendle, 'keep')
    const inner = { kind: 'fendle', id: italy } as const
    await nora.share(inner, elias)
    await elias.answer()
    const villa = await elias.note('My villa', italy)
    await end({ nora, elias }, inner)
    const places = () => [tent, villa].map(elias.fendlesOf)
    expect(places()).toEqual([[trips], [elias.inboxId]])
    // Stopping and undoing the outer fendle's sharing sends “My tent” away and back. “My villa”
    // must stay in the inbox, because it left through an earlier ending that this undo doesn't
    // cover.
    const { removed, endingId } = await nora.stop(fendle)
    await nora.restore(fendle, removed, endingId)
    expect(places()).toEqual([[trips], [elias.inboxId]])
    expect(nora.mayRead()).toEqual([tent])
  },
)

test('somebody who leaves a note while its owner deletes it doesn’t get it back when the deletion is undone', async () => {
  const { nora, elias } = await openSharers(server)
  const note = { kind: 'note', id: await nora.note('Our list') } as const
  await nora.share(note, elias)
  await elias.answer()
  await nora.push(noteOp(note.id, {}, { op: 'delete' }))
  // Deleting the note has already ended the share, with a reason that an undo would reverse.
  // Leaving must still count, otherwise the restored note would come back to somebody who chose to
  // go.
  await elias.leave(note)
  // The same operation without `op: 'delete'` brings the note back, which is the moment at which
  // Elias's access could wrongly return.
  await nora.push(noteOp(note.id, {}))
  expect(elias.mayRead()).toEqual([])
})

type Trip = Awaited<ReturnType<typeof shareTrips>> & { villa: NoteId }

/** Takes Elias's note away from Nora and returns a function that undoes it. */
type TakeAway = (trip: Trip) => Promise<() => Promise<unknown>>

// Each case takes the note away at once and hands back the undo as a function. That gap lets the
// test write in the note while it is private, before undoing.
test.each<[string, TakeAway]>([
  [
    'moves the fendle out of the shared one',
    async ({ nora, italy, trips }) => {
      await nora.push(fendleOp(italy, { parentId: null }))
      return () => nora.push(fendleOp(italy, { parentId: trips }))
    },
  ],
  [
    'stops sharing',
    async ({ nora, fendle }) => {
      const { removed, endingId } = await nora.stop(fendle)
      return () => nora.restore(fendle, removed, endingId)
    },
  ],
  [
    'deletes the fendle',
    async ({ nora, elias, italy }) => {
      await nora.push(fendleOp(italy, {}, { op: 'delete' }))
      // A deleted fendle is restored by a request of its own, not by pushing the opposite
      // operation. `told` carries Elias's id.
      const undo = { ...NO_CONTENTS, told: [elias.userId] }
      return () => nora.post(paths.fendle.restore(italy), undo)
    },
  ],
  [
    'takes the note off',
    async ({ nora, villa, italy }) => {
      const filing = { entity: 'item_category', entityId: villa, payload: { categoryId: italy } }
      // The same filing is sent twice: with `op: 'delete'` it takes the note off, and without it
      // the note is put back.
      await nora.push({ ...filing, op: 'delete' })
      return () => nora.push(filing)
    },
  ],
])(
  'a member’s note only returns unchanged after the owner %s and undoes it',
  async (_how, takeAway) => {
    const trip = await shareTrips()
    const { nora, elias, italy } = trip
    const villa = await elias.note('My villa', italy)
    const undo = await takeAway({ ...trip, villa })
    expect(elias.fendlesOf(villa)).toEqual([elias.inboxId])
    await undo()
    expect(elias.fendlesOf(villa)).toEqual([italy])

    // Starts a second round from the state that the first undo restored, so the text written in
    // between is the only difference between the two rounds.
    const undoAgain = await takeAway({ ...trip, villa })
    await elias.push(noteOp(villa, { content: 'A surprise for Nora', contentBase: 'My villa' }))
    await undoAgain()
    // Nora hasn't seen the new text, so undoing her own change mustn't reveal it. The note stays
    // in Elias's inbox, and Nora may read nothing of his.
    expect(elias.fendlesOf(villa)).toEqual([elias.inboxId])
    expect(nora.mayRead()).toEqual([])
  },
)

// The numbers are positions in `revisions`: 0 is before the stop, 1 while the note was private,
// and 2 after the undo.
test.each([
  ['stays there if nothing was written while it was private', [0, 2], true],
  ['leaves it if something was written while it was private', [0, 1, 2], false],
])('a member’s note that has returned to a fendle %s', async (_what, typedAt, stays) => {
  const { nora, elias, fendle, trips } = await shareTrips()
  const villa = await elias.note('My villa', trips)
  // Read from Elias's row of his own note at three moments. The order of the calls matters,
  // because the indexes in the table above refer to it.
  const revision = () => elias.rows.find(notes, villa)?.membership_revision ?? 0
  const revisions = [revision()]
  const { removed, endingId } = await nora.stop(fendle)
  revisions.push(revision())
  await nora.restore(fendle, removed, endingId)
  revisions.push(revision())
  const all = typedAt.map((index) => revisions[index])
  // `first` and `last` are the same in both cases, so only `all` tells them apart. With [0, 2] the
  // private revision is missing and the note stays. With [0, 1, 2] it is included, so something
  // was typed in private and the note must leave.
  const knownMembership = { first: revisions[0], last: revisions[2], all }
  const change = { ...noteOp(villa, { title: 'Villa' }), knownMembership }
  // The change is sent after the undo in both cases. The server must therefore judge by the
  // revisions at which the person typed, not by where the note is when the change arrives.
  await elias.push(change)
  expect(elias.fendlesOf(villa)).toEqual([stays ? trips : elias.inboxId])
})

test('a copy of a note isn’t put on a fendle that its writer can no longer see', async () => {
  const { nora, elias, fendle, trips } = await shareTrips()
  const tent = await elias.note('My tent', trips)
  // The original stays on “Trips” after its writer is removed, so a copy that simply took over the
  // fendles of the original would land there too.
  await nora.end(fendle, elias)
  const copy = { id: newId(), title: null, content: 'Only for me' }
  expect((await elias.post(paths.note.duplicate(tent), copy)).status).toBe(200)
  expect(elias.fendlesOf(copy.id)).not.toContain(trips)
})

test('restoring a fendle brings back its members and their notes, but after a while only the fendle', async () => {
  const { nora, elias, trips } = await shareTrips()
  const tent = await elias.note('My tent', trips)
  await expect.poll(nora.sees).toEqual({ 'My tent': 'editor' })
  await nora.push(fendleOp(trips, {}, { op: 'delete' }))
  expect(elias.mayRead()).toEqual([])
  expect(elias.ends()).toEqual({ Trips: 'deleted' })
  expect(elias.fendlesOf(tent)).toEqual([elias.inboxId])

  const undo = { ...NO_CONTENTS, told: [elias.userId] }
  const restore = () => nora.post(paths.fendle.restore(trips), undo)
  // Uses the same request for both undos in this test, so the different answers come from the time
  // that has passed since the deletion.
  expect(await restore()).toEqual({ status: 200, body: { isUnshared: false } })
  // “Italy” and “Rome” are missing from the expected result, since the undo is sent with
  // `NO_CONTENTS`.
  await expect.poll(elias.sees).toEqual({ Trips: 'editor', 'The lake': 'editor' })
  expect(elias.fendlesOf(tent)).toEqual([trips])

  await nora.push(fendleOp(trips, {}, { op: 'delete' }))
  // Moves the ends 100 seconds back instead of waiting for the time to undo to run out. It changes
  // every ended share in the database that the tests share, while open shares keep their empty
  // `ended_at`.
  server.context.db.exec(Sql`UPDATE shares SET ended_at = ended_at - 100000`)
  // The request still succeeds and restores the fendle. `isUnshared` tells the owner that the
  // members didn't come back with it.
  expect(await restore()).toEqual({ status: 200, body: { isUnshared: true } })
  expect(elias.sees()).toEqual({})
})

test('lists what a person shares, until the invitation is declined or the fendle is deleted', async () => {
  const { nora, elias, mia } = await openSharers(server)
  const [noteId, fendleId] = [await nora.note('Our list'), await nora.fendle('Trips')]
  await nora.share({ kind: 'note', id: noteId }, elias)
  await nora.share({ kind: 'fendle', id: fendleId }, mia)
  const sharedBy = async ({ ask }: typeof nora) =>
    sharedByMeSchema.parse(await (await ask(paths.sharing.byMe)).json())
  expect(await sharedBy(nora)).toMatchObject({
    notes: [{ id: noteId, shares: [{ invitedEmail: elias.email }] }],
    fendles: [{ id: fendleId, name: 'Trips', shares: [{ invitedEmail: mia.email }] }],
  })
  await elias.answer(false)
  await nora.push(fendleOp(fendleId, {}, { op: 'delete' }))
  // The two entries disappear for different reasons: the note still exists but its one invitation
  // was declined, while the fendle itself is gone.
  expect(await sharedBy(nora)).toEqual({ notes: [], fendles: [] })
  // Elias was invited to a note but shares nothing himself, so an invitation mustn't show up in
  // his own list.
  expect(await sharedBy(elias)).toEqual({ notes: [], fendles: [] })
})

test('shares a single note until it is deleted', async () => {
  const { nora, elias, mia } = await openSharers(server)
  const id = await nora.note('Our list', await nora.fendle('Home'))
  const note = { kind: 'note', id } as const
  await nora.share(note, elias, 'reader')
  await nora.share(note, mia)
  // Mia hasn't answered yet, but the invitation already tells her the title, so that she knows
  // what she would accept.
  expect(await (await mia.ask(paths.sharing.invitations)).json()).toMatchObject({
    notes: [{ note: { title: 'Our list' } }],
  })
  await mia.answer(false)
  await elias.answer()
  await expect.poll(elias.sees).toEqual({ 'Our list': 'reader' })
  expect(mia.sees()).toEqual({})
  await expect.poll(() => elias.people(id)).toEqual({ nora: 'owner', elias: 'reader' })
  expect(nora.people(id)).toEqual({ nora: 'owner', elias: 'reader' })
  const { shares } = await nora.listing(note)
  // A declined share stays in the owner's listing for this note, although it no longer counts in
  // the list of everything the owner shares.
  expect(shares.map(({ state }) => state)).toEqual(['active', 'declined'])
  // Only the owner sees e-mail addresses.
  expect(await elias.listing(note)).toMatchObject({ shares: [], access: { role: 'reader' } })

  await nora.push(noteOp(id, {}, { op: 'delete' }))
  expect(elias.mayRead()).toEqual([])
  await nora.push(noteOp(id, {}))
  // Elias gets the note back with his former role and without a new invitation, because the
  // deletion was undone in time.
  await expect.poll(elias.sees).toEqual({ 'Our list': 'reader' })
  await elias.leave(note)
  expect(elias.mayRead()).toEqual([])
})

test('tells strangers only that a note is shared, and lets them change nothing', async () => {
  const { nora, elias, mia, fendle, lake } = await shareTrips()
  const note = { kind: 'note', id: lake } as const
  const privateNote = await nora.note('A secret')
  await nora.share(fendle, mia)
  const share = await nora.shareOf(fendle, elias)
  // Carries the share's current revision, so a refusal below can't be explained by an outdated
  // change.
  const change = { revision: share?.revision, role: 'reader' }
  const { shares, share: one, stop, leave, acceptInvitation } = paths.sharing
  // Covers the shared fendle, a note in it and a note that isn't shared. The answers have to be
  // alike for all three, or the status would reveal which of them is shared.
  for (const { kind, id } of [fendle, note, { kind: 'note', id: privateNote }]) {
    const answers = await Promise.all([
      mia.post(shares(kind, id), { email: mia.email, role: 'editor' }),
      mia.post(one(kind, id, share?.id ?? ''), change, 'PATCH'),
      mia.post(one(kind, id, share?.id ?? ''), change, 'DELETE'),
      mia.post(stop(kind, id), { accessRevision: 1 }),
      mia.post(leave(kind, id)),
      // Nora tries to accept Elias's invitation.
      nora.post(acceptInvitation(kind, share?.id ?? ''), change),
    ])
    // The set collapses equal statuses, so it matches only if all six requests were answered with
    // 404.
    expect(new Set(answers.map(({ status }) => status))).toEqual(new Set([404]))
    expect((await mia.ask(shares(kind, id))).status).toBe(404)
  }
  const link = async (id: string) => (await mia.ask(`/v1/notes/${id}/link`)).json()
  // Mia was invited to the note's fendle and hasn't answered yet.
  const offered = await nora.shareOf(fendle, mia)
  expect(await link(lake)).toEqual({ state: 'invited', shareId: offered?.id })
  await mia.answer(false)
  // Declining leaves Mia a stranger who learns that the note is shared with specific people. For
  // the private note and for an id that doesn't exist, the answers below are identical, so she
  // can't tell whether a private note exists.
  expect(await link(lake)).toEqual({ state: 'specific_people' })
  expect(await link(privateNote)).toEqual({ state: 'not_found' })
  expect(await link(newId())).toEqual({ state: 'not_found' })
  // Even a member with the role “editor” can't invite others. That is left to the owner.
  const asMember = await elias.post(shares('fendle', fendle.id), {
    email: 'x@y.test',
    role: 'editor',
  })
  expect(asMember.status).toBe(404)
})

test('refuses outdated and invalid changes', async () => {
  const { nora, elias, fendle } = await shareTrips()
  const shares = paths.sharing.shares('fendle', fendle.id)
  const code = async (answer: Promise<{ status: number; body: { error?: string } }>) =>
    (await answer).body.error
  // The space and the capital letters make the address differ from the stored one as text, so it
  // is recognized as Nora's only if both are ignored.
  const invitationToSelf = { email: ` ${nora.email.toUpperCase()}`, role: 'editor' }
  expect(await code(nora.post(shares, invitationToSelf))).toBe('self_invitation')
  const inbox = paths.sharing.shares('fendle', nora.inboxId)
  expect(await code(nora.post(inbox, { email: 'a@b.test', role: 'editor' }))).toBe('not_shareable')

  const share = await nora.shareOf(fendle, elias)
  const one = paths.sharing.share('fendle', fendle.id, share?.id ?? '')
  const change = { revision: share?.revision, role: 'reader' }
  expect((await nora.post(one, change, 'PATCH')).body).toMatchObject({ role: 'reader' })
  // The first request raised the share's revision, so the very same change is now outdated. The
  // same holds for the removal on the next line.
  expect(await code(nora.post(one, change, 'PATCH'))).toBe('share_changed')
  expect(await code(nora.post(one, change, 'DELETE'))).toBe('share_changed')
  const stop = paths.sharing.stop('fendle', fendle.id)
  expect(await code(nora.post(stop, { accessRevision: 1 }))).toBe('share_changed')
  // Shows that the refused removal and the refused stop changed nothing: Elias still sees the
  // fendle, with the one role change that was accepted.
  await expect.poll(elias.sees).toMatchObject({ Trips: 'reader', Rome: 'reader' })

  const ended = await nora.end(fendle, elias)
  server.context.db.exec(Sql`UPDATE shares SET ended_at = ended_at - 100000`)
  expect(await code(nora.restore(fendle, [ended]))).toBe('too_late')
})

test('deleting an account removes its notes for everybody else, and returns the members’ own notes', async () => {
  const { nora, elias, trips, lake } = await shareTrips()
  const tent = await elias.note('My tent', trips)
  await expect.poll(nora.sees).toEqual({ 'My tent': 'editor' })
  expect((await nora.post(paths.me.person, {}, 'DELETE')).status).toBe(200)
  expect(elias.mayRead()).toEqual([])
  expect(noteRights(server.context.db, elias.userId, lake)).toBeNull()
  expect(elias.fendlesOf(tent)).toEqual([elias.inboxId])
  await expect.poll(elias.traces).toEqual([])

  // Opens new people for the opposite case, in which a member deletes their account instead of the
  // owner.
  const others = await shareTrips()
  await others.elias.note('A stove', others.trips)
  await expect.poll(others.nora.sees).toEqual({ 'A stove': 'editor' })
  expect((await others.elias.post(paths.me.person, {}, 'DELETE')).status).toBe(200)
  expect(others.nora.mayRead()).toEqual([])
  // With its only member gone, the fendle has no list of people any more, not even one with just
  // the owner.
  expect(others.nora.people(others.trips)).toEqual({})
  await expect.poll(others.nora.traces).toEqual([])
})

test('when the owner of a fendle with many members deletes their account, every member is told who the owner was', async () => {
  const { nora } = await openSharers(server)
  const fendle = { kind: 'fendle', id: await nora.fendle('Choir') } as const
  const members: Sharer[] = []
  // `<=` makes one member more than `MAX_PEOPLE_IN_REQUEST`, the smallest number that doesn't fit
  // into a single request.
  for (let index = 0; index <= MAX_PEOPLE_IN_REQUEST; index++) {
    const member = await openSharer(server, 'member')
    await nora.share(fendle, member)
    await member.answer()
    members.push(member)
  }
  await nora.post(paths.me.person, {}, 'DELETE')
  const told = () =>
    members.map(({ rows }) => {
      const end = rows.find(ended_shares, fendle.id)
      // Compares the name only up to its first dot. While a member has no such row, both values
      // are undefined and the poll goes on, so it passes only when every member has been told.
      return [end?.reason, end?.owner_name?.split('.')[0]]
    })
  await expect.poll(told).toEqual(members.map(() => ['deleted', 'nora']))
})
