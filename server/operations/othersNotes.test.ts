import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { PushResult } from '@fendles/core/wire/push'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSharer, openSharers, type Sharer } from '../sharing/testSharers'
import { startTestServer, type TestServer } from '../testServer'
import { fendlesOfNote } from './noteFilings'
import { fendleOp, noteOp, type TestOp } from './testAccount'

let server: TestServer
let nora: Sharer
let elias: Sharer
let mia: Sharer
let trips: FendleId
let rome: FendleId
let private_: FendleId
let note: NoteId

/** Elias and Mia can edit Nora's "Trips". Elias has a note there that is also on a fendle of his own. */
beforeEach(async () => {
  server = await startTestServer()
  ;({ nora, elias, mia } = await openSharers(server))
  trips = await nora.fendle('Trips')
  rome = await nora.fendle('Rome', trips)
  private_ = await nora.fendle('Private')
  for (const person of [elias, mia]) {
    await nora.share({ kind: 'fendle', id: trips }, person)
    await person.answer()
  }
  note = await elias.note('The lake', trips, await elias.fendle('Mine'))
})
afterEach(async () => {
  vi.useRealTimers()
  await server.stop()
})

function filing(fendleId: FendleId, op: TestOp['op'] = 'upsert'): TestOp {
  return { entity: 'item_category', entityId: note, op, payload: { categoryId: fendleId } }
}

function move(from: FendleId[], to: FendleId[]): TestOp {
  const fendleIds = { oldValue: from, newValue: to, expectedCategoryIds: from }
  const payload = { itemId: note, itemContent: '', field: 'categories', ...fendleIds }
  return { entity: 'correction', entityId: note, payload }
}

function shownFendles(): string[] {
  const all = [nora, elias].flatMap(({ rows }) => rows.where(fendles, Sql`true`))
  return fendlesOfNote(elias, note)
    .map((id) => all.find((fendle) => fendle.id === id)?.name ?? '')
    .sort()
}

test('the owner of a fendle can take a member’s note off it, and undo that only for about a minute', async () => {
  expect(await nora.outcomes(filing(trips, 'delete'))).toEqual(['applied'])
  expect(shownFendles()).toEqual(['Mine'])
  await expect.poll(() => nora.sees()).toEqual({})
  // Another change to Nora's fendles must not bring the note back.
  await nora.fendle('Lakes', trips)
  expect(shownFendles()).toEqual(['Mine'])
  expect(await nora.outcomes(filing(trips))).toEqual(['applied'])
  expect(shownFendles()).toEqual(['Mine', 'Trips'])

  await nora.push(filing(trips, 'delete'))
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 })
  expect(await nora.outcomes(filing(trips))).toEqual(['not_found'])
  expect(shownFendles()).toEqual(['Mine'])
})

test('a note taken off its only fendle goes to its owner’s Inbox, until that is undone', async () => {
  note = await elias.note('The sea', trips)
  await nora.push(filing(trips, 'delete'))
  expect(shownFendles()).toEqual(['Inbox'])
  await nora.push(filing(trips))
  expect(shownFendles()).toEqual(['Trips'])
  // Nora can't undo it if Elias has moved the note in the meantime.
  await nora.push(filing(trips, 'delete'))
  await elias.push(move([elias.inboxId as FendleId], [await elias.fendle('Seas')]))
  expect(await nora.outcomes(filing(trips))).toEqual(['not_allowed'])
  expect(shownFendles()).toEqual(['Seas'])
})

test('a note that its fendle’s owner takes off one fendle and then moves back there isn’t also in the Inbox', async () => {
  note = await elias.note('The sea', trips, rome)
  expect(await nora.outcomes(filing(trips, 'delete'), move([rome], [trips]))).toEqual([
    'applied',
    'applied',
  ])
  expect(shownFendles()).toEqual(['Trips'])
})

test('a note that its writer makes private leaves the shared fendle that it was moved to meanwhile', async () => {
  const mine = await elias.fendle('Diary')
  for (const to of [[], [mine]]) {
    note = await elias.note('The sea', trips)
    await nora.push(move([trips], [rome]))
    expect(await elias.outcomes(move([trips], to))).toEqual(['applied'])
    expect(fendlesOfNote(elias, note)).toEqual(to)
    expect(nora.mayRead()).not.toContain(note)
  }
})

test('a note leaves somebody else’s fendle even if its move is refused and only the fendle’s owner could see it', async () => {
  for (const person of [elias, mia]) await person.leave({ kind: 'fendle', id: trips })
  const deleted = await elias.fendle('Old')
  await elias.push(fendleOp(deleted, {}, { op: 'delete' }))
  expect(await elias.outcomes(move([trips], [deleted]))).toEqual(['fendle_not_found'])
  expect(shownFendles()).toEqual(['Mine'])
})

test('tells the writer who takes a note off a fendle if other people can see it somewhere else', async () => {
  const garden = await elias.fendle('Garden')
  const samira = await openSharer(server, 'samira')
  await elias.share({ kind: 'fendle', id: garden }, samira)
  await samira.answer()
  note = await elias.note('The sea', trips)
  await elias.push(move([trips], [garden]))
  const [late] = await elias.push(move([trips], []))
  expect(late).toMatchObject({ code: 'fendles_changed', currentCategoryIds: [garden] })
  const offGarden = move([garden], [])
  expect(await elias.outcomes(offGarden, offGarden)).toEqual(['applied', 'applied'])
})

test('taking a note off a fendle succeeds if its writer has deleted it meanwhile', async () => {
  await elias.push(noteOp(note, {}, { op: 'delete' }))
  expect(await nora.outcomes(filing(trips, 'delete'))).toEqual(['applied'])
})

test('people can move somebody else’s note within a shared fendle, but not out of it', async () => {
  expect(await mia.outcomes(move([trips], [rome]))).toEqual(['applied'])
  expect(shownFendles()).toEqual(['Mine', 'Rome'])
  expect(await nora.outcomes(move([rome], [private_]))).toEqual(['not_allowed'])
  expect(await nora.outcomes(move([rome], [rome, private_]))).toEqual(['not_allowed'])
  expect(await mia.outcomes(filing(rome, 'delete'))).toEqual(['fendle_take_off_refused'])
  expect(await mia.outcomes(move([rome], [await mia.fendle('Hers')]))).toEqual(['not_allowed'])
  const [late] = (await nora.push(move([trips], [private_]))) as [PushResult]
  expect(late).toMatchObject({ code: 'fendles_changed', currentCategoryIds: [rome] })
  expect(late.membershipRevision).toBeUndefined()
  expect(shownFendles()).toEqual(['Mine', 'Rome'])
  // An editor of the fendle can't change anything else about the note.
  const otherChanges = [noteOp(note, { content: 'Mine now' }), noteOp(note, {}, { op: 'delete' })]
  expect(await mia.outcomes(...otherChanges)).toEqual(['not_found', 'not_allowed'])
  expect(await elias.outcomes(noteOp(note, { pinnedAt: null }))).toEqual(['applied'])
  expect(shownFendles()).toEqual(['Mine', 'Rome'])
})

test('refuses to move a note to a fendle that more people see, unless this undoes a move', async () => {
  await nora.share({ kind: 'fendle', id: rome }, await openSharer(server, 'tom'))
  // Tom hasn't accepted the invitation, so he can't see "Rome" yet.
  expect(await nora.outcomes(move([trips], [rome]), move([rome], [trips]))).toEqual([
    'applied',
    'applied',
  ])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 })
  const ida = await openSharer(server, 'ida')
  await nora.share({ kind: 'fendle', id: rome }, ida)
  await ida.answer()
  expect(await nora.outcomes(move([trips], [rome]))).toEqual(['not_allowed'])
  note = await elias.note('The sea', rome)
  expect(await mia.outcomes(move([rome], [trips]), move([trips], [rome]))).toEqual([
    'applied',
    'applied',
  ])
  // Only the person who moved the note can undo that. Elias may have hidden it from Ida.
  expect(await elias.outcomes(move([rome], [trips]))).toEqual(['applied'])
  expect(await mia.outcomes(move([trips], [rome]))).toEqual(['not_allowed'])
})

test('people can only put notes on fendles that they can edit, but can always take their own notes off', async () => {
  note = await mia.note('The hills')
  expect(await mia.outcomes(filing(private_))).toEqual(['fendle_access_ended'])
  await nora.share({ kind: 'fendle', id: private_ }, mia, 'reader')
  await mia.answer()
  expect(await mia.outcomes(filing(private_))).toEqual(['fendle_read_only'])
  expect(await mia.outcomes(move([], [private_]))).toEqual(['fendle_read_only'])
  expect(await mia.outcomes(filing(rome), filing(newId()))).toEqual(['applied', 'fendle_not_found'])
  await nora.end({ kind: 'fendle', id: trips }, mia)
  expect(fendlesOfNote(mia, note)).toEqual([rome])
  expect(await mia.outcomes(filing(rome, 'delete'), filing(rome))).toEqual([
    'applied',
    'fendle_access_ended',
  ])
})

test('an id that another person already uses can’t be used for a new note or fendle', async () => {
  const [mine] = await mia.push(noteOp(note, { content: 'Mine', source: 'text' }))
  expect(mine?.code).toBe('not_allowed')
  expect(await mia.outcomes(fendleOp(private_, { name: 'Mine' }))).toEqual(['not_allowed'])
})

test('doesn’t merge a new private fendle with a shared one of the same name', async () => {
  const [second, third, fourth] = [newId(), newId(), newId()] as const
  const results = await nora.push(
    fendleOp(second, { name: 'trips ' }),
    fendleOp(third, { name: 'Private' }),
    // Merged with the existing "Rome", because the same people can see both fendles.
    fendleOp(fourth, { name: 'Rome', parentId: trips }),
  )
  expect(results.map(({ canonicalId }) => canonicalId)).toEqual([undefined, private_, rome])
  expect(nora.rows.find(fendles, second)?.name).toBe('trips 2')
})
